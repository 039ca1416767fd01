import { StatusCache } from '../src/cache/people/status_cache'
import { Audio } from '../src/model/audio'
import { Status } from '../src/model/status'
import { showToast } from '../src/utils/message'
import { Header } from '../src/widget/avatars/header'
import { SwipeRow } from '../src/widget/lists/swipe_row'
import { ConditionCard } from '../src/widget/status/condition_card'
import { WithUserStatus } from '../src/widget/status/user_status_banner'
import { people } from './demo'
import { Row, Shown } from './phone'
import { stage } from './stage'

const audio = Audio.of({ id: 'voice', duration: 4_000_000, asrContent: '今天不想上班，谁也别找我。' })
const shown: Partial<Status>[] = [
  { condition: '[喝奶茶]' },
  { condition: '[摸鱼]', audio },
  { condition: '[发呆]' },
  { condition: '[开心]', expiration: 1 },
]
const createdAt = Math.floor(Date.now() / 1000) - 600
await StatusCache.insertOrUpdateStatus(
  shown.map((status, index) => {
    const { id } = people[index]!
    return Status.of({ id, userId: id, createdAt, expiration: 86_400, ...status })
  }),
)

const action = (text: string, color?: string) => ({ text, color, onTap: () => showToast(text) })
const swipeRows = [
  { label: '一个操作', paneWidth: 100, actions: [action('删除')] },
  { label: '渐显的一个操作', paneWidth: 95, actions: [action('删除')], fades: true },
  {
    label: '两个操作',
    paneWidth: 150,
    actions: [action('未读', '#a1e00a'), action('设置', '#6aa800')],
    fades: true,
  },
]

export default stage(() => (
  <>
    <Shown name="UserStatusBanner: still, with a voice, unknown, expired, none">
      {[16, 25].map(side => (
        <Row key={side}>
          {people.map(user => (
            <WithUserStatus key={user.id} user={user} side={side} canTap={side === 25}>
              <Header avatar={user.avatarThumbnail} size={30 + side} />
            </WithUserStatus>
          ))}
        </Row>
      ))}
    </Shown>
    <Shown name="SwipeRow: swipe it, hold it, or move the focus in">
      {swipeRows.map(row => (
        <SwipeRow key={row.label} {...row}>
          <p style="padding: 20px; text-align: right">{row.label}</p>
        </SwipeRow>
      ))}
    </Shown>
    <Shown name="ConditionCard: of the editor, of the selector">
      <ConditionCard condition="[沉迷学习]" size="editor" />
      <div style="width: 281px; height: 327px; margin-top: 10px">
        <ConditionCard condition="[拯救世界]" size="selector" />
      </div>
    </Shown>
  </>
))
