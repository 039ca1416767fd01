import { Turns } from '../../../utils/turns'

interface Notice {
  id: number
  title: string
  body: string
  /** The message's id. */
  payload: string
}

/** The badge stands in the status bar, which shows only its outline. */
const pictures = { icon: '/icons/icon_192.png', badge: '/icons/badge_96.png' }

/** Android shows some 24 of one app, and drops whatever else comes without a word. */
const mostNotices = 20

const worker = () => navigator.serviceWorker.ready

/** One takes a moment to appear, and can't be taken away before that. */
const turns = new Turns()

const close = (isDoomed: (notice: Notification) => boolean) =>
  turns.take(async () => {
    for (const notice of await (await worker()).getNotifications()) if (isDoomed(notice)) notice.close()
  })

/** Changes whenever all go, with those that still wait for their turn. */
let round = 0
function cancelAll() {
  round++
  return close(() => true)
}

/** Counts those that were to be shown. */
let asked = 0
async function show({ id, title, body, payload }: Notice) {
  const registration = await worker()
  const oldestFirst = await registration.getNotifications()
  for (const notice of oldestFirst.slice(0, 1 - mostNotices)) notice.close()
  await registration.showNotification(title, { ...pictures, body, tag: String(id), data: payload })
}

export const open = () => ({
  /** Asks for permission at the next tap: browsers don't let a page ask by itself. */
  initialize() {
    if (Notification.permission === 'default')
      addEventListener('click', () => void Notification.requestPermission(), { once: true })
    // What an earlier run has left, unless the user is still elsewhere.
    return document.hidden ? undefined : cancelAll()
  },
  async show(notice: Notice) {
    if (Notification.permission !== 'granted') return
    const [ofRound, place] = [round, ++asked]
    // Hundreds can come at once. The phone would sound for minutes for those that the newest push out again.
    const isWanted = () => ofRound === round && asked - place < mostNotices
    await turns.take(() => (isWanted() ? show(notice) : undefined))
  },
  cancel: ({ payload }: Pick<Notice, 'payload'>) => close(({ data }) => data === payload),
  cancelAll,
})
