interface Notice {
  id: number
  title: string
  body: string
  /** The message's id. */
  payload: string
}

/** The badge stands in the status bar, which shows only its outline. */
const pictures = { icon: '/icons/icon_192.png', badge: '/icons/badge_96.png' }

const worker = () => navigator.serviceWorker.ready

async function cancelAll() {
  for (const notice of await (await worker()).getNotifications()) notice.close()
}

export const open = () => ({
  /** Asks for permission at the next tap: browsers don't let a page ask by itself. */
  initialize() {
    if (Notification.permission === 'default')
      addEventListener('click', () => void Notification.requestPermission(), { once: true })
    // What an earlier run has left: the app is open now, and their ids are given out again.
    return cancelAll()
  },
  async show({ id, title, body, payload }: Notice) {
    if (Notification.permission !== 'granted') return
    await (await worker()).showNotification(title, { ...pictures, body, tag: String(id), data: payload })
  },
  cancelAll,
})
