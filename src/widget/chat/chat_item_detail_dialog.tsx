import { useLayoutEffect, useRef } from 'preact/hooks'
import { EditMenuType, MenuSourceType } from '../../model/enum/edit_menu_type'
import { appNavigator } from '../../navigation/navigator'
import { page } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import { CustomIcon } from '../icons/custom_icon'
import { Glyph } from '../icons/glyph'
import { IconType } from '../icons/icon_type'
import { toUnits } from '../screen'
import { DetailContent } from './chat_item_detail_content'
import styles from './chat_item_detail_dialog.module.css'
import { DetailInfo } from './chat_item_detail_info'
import { ChatItemDetailDialogState, type DetailSubject } from './chat_item_detail_state'

const actions: Record<EditMenuType, { label: string; icon: IconType }> = {
  [EditMenuType.Delete]: { label: '删除', icon: IconType.Delete },
  [EditMenuType.Copy]: { label: '复制', icon: IconType.Copy },
  [EditMenuType.Withdraw]: { label: '撤回', icon: IconType.Withdraw },
  [EditMenuType.Collection]: { label: '收藏', icon: IconType.Collection },
  [EditMenuType.Like]: { label: '赞', icon: IconType.Like },
  [EditMenuType.Reply]: { label: '回复', icon: IconType.Reply },
  [EditMenuType.Multiple]: { label: '多选', icon: IconType.Multiple },
}

/** In milliseconds: coming and going, and what growing takes for each unit on top of that. */
const duration = 200
const growthPerUnit = 0.5
const easing = 'cubic-bezier(0.4, 0, 0.2, 1)'
/** In units: how far aside, and how far above the held thing, the card begins. */
const sideways = 20
const lift = 5

/**
 * Brings the card from the held thing to its place, over a screen that blurs. What it gives takes the card back, by a
 * movement of its own: Chromium sometimes never ends one that is turned round.
 */
function comeIn(
  veil: HTMLElement,
  card: HTMLElement,
  { subject, itemTop }: ChatItemDetailDialogState['args'],
) {
  const isOwn = subject.menuSource === MenuSourceType.Chat && subject.chatData.chat.isSender
  const down = itemTop - lift - toUnits(card.getBoundingClientRect().top)
  const start = { offset: 0, opacity: 0, translate: `${isOwn ? sideways : -sideways}px ${down}px` }
  const play = (timing: KeyframeAnimationOptions) => [
    veil.animate({ offset: 0, backdropFilter: 'blur(0)' }, { duration, easing, ...timing }),
    card.parentElement!.animate([start], { duration, easing, ...timing }),
  ]
  const entrance = play({ fill: 'backwards' })
  return async () => {
    // From where it is: it may still be coming.
    const left = duration - Number(entrance[0]!.currentTime)
    for (const animation of entrance) animation.cancel()
    const exit = play({ direction: 'reverse', fill: 'forwards' })
    for (const animation of exit) animation.currentTime = left
    await exit[0]!.finished
  }
}

/** Lets the card, which the styles have just given the whole screen, grow there from where it was. */
function grow(card: HTMLElement, before: DOMRect) {
  const after = card.getBoundingClientRect()
  const margins = [before.top - after.top, after.right - before.right, after.bottom - before.bottom]
  const margin = margins.map(length => `${toUnits(length)}px`).join(' ')
  const growth = toUnits(after.height - before.height)
  return card.animate([{ offset: 0, margin, paddingInline: '25px' }], {
    duration: duration + growth * growthPerUnit,
    easing,
  })
}

function DetailView({ state }: { state: ChatItemDetailDialogState }) {
  const { phase, args } = state
  const veil = useRef<HTMLDivElement>(null)
  const card = useRef<HTMLDivElement>(null)
  const goBack = useRef(async () => {})
  /** Where the card was when the play button was tapped. */
  const place = useRef(new DOMRect())

  useLayoutEffect(() => {
    if (phase === 'open') {
      goBack.current = comeIn(veil.current!, card.current!, args)
    } else if (phase === 'closing') {
      void goBack.current().then(() => state.pop())
    } else {
      grow(card.current!, place.current).onfinish = () => void state.didExpand()
    }
  }, [phase])

  const play = () => {
    place.current = card.current!.getBoundingClientRect()
    state.play()
  }
  return (
    <div ref={veil} class={styles.veil} role="dialog" aria-label="消息详情" data-phase={phase}>
      <div class={styles.column}>
        <div ref={card} class={styles.card}>
          <div class={styles.info}>
            <DetailInfo subject={args.subject} />
            <button class={styles.round} aria-label="播放" onClick={play}>
              <CustomIcon iconType={IconType.Play} iconWidth={16} iconColor="#000" strokeWidth={1.2} />
            </button>
          </div>
          <div class={styles.faded}>
            <DetailContent subject={args.subject} />
          </div>
          <div class={styles.actions} role="menu">
            {args.menuTypes.map(action => (
              <button key={action} role="menuitem" onClick={() => void state.select(action)}>
                <span class={styles.round}>
                  <CustomIcon
                    iconType={actions[action].icon}
                    iconWidth={15}
                    iconColor="#000"
                    strokeWidth={1.8}
                  />
                </span>
                {state.isDone(action) ? '取消' : actions[action].label}
              </button>
            ))}
          </div>
        </div>
        {phase !== 'expanding' && (
          <button class={styles.close} aria-label="关闭" onClick={() => state.close()}>
            <Glyph name="close" size={20} />
          </button>
        )}
      </div>
    </div>
  )
}

const ChatItemDetailDialog = page(ChatItemDetailDialogState, ({ state }) => <DetailView state={state} />)

/**
 * Shows a message, a comment or a part of a post enlarged, with actions in the given order. `item` is the element that
 * was held. The dialog has closed when the choice is known, and sees to liking and collecting itself.
 */
export function showChatItemDetail(
  subject: DetailSubject,
  menuTypes: EditMenuType[],
  item: Element,
): Promise<EditMenuType | undefined> {
  const itemTop = toUnits(item.getBoundingClientRect().top)
  return appNavigator.show(ChatItemDetailDialog, { subject, menuTypes, itemTop }, routeKinds.instantOverlay)
}
