import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import { Chevron, SubSwitchAction } from '../../../widget/setting_rows'
import styles from './chat_group_manage_page.module.css'
import { ChatGroupManagePageState } from './chat_group_manage_page_state'
import { type GridAction, MemberGrid, PersonTile } from './member_grid'
import { Card, CardsPage, DangerCard } from './setting_parts'

interface CardProps {
  state: ChatGroupManagePageState
}

const LeaderCard = ({ state: { chatGroup, leader } }: CardProps) => (
  <Card>
    <div class={styles.leaderCard} data-has-leader={Boolean(leader)}>
      {leader && (
        <>
          <h2 class={styles.heading}>群主</h2>
          <div class={styles.leader}>
            <PersonTile user={leader} />
          </div>
        </>
      )}
      <button
        class={styles.transfer}
        onClick={() => void appNavigator.push('/setChatGroupLeader', { chatGroup })}
      >
        管理权转让
        <Chevron />
      </button>
    </div>
  </Card>
)

function ManagersCard({ state: { chatGroup, managers } }: CardProps) {
  const add = () => void appNavigator.push('/addChatGroupManagers', { chatGroup })
  const remove = () => void appNavigator.push('/removeChatGroupManagers', { chatGroup })
  const actions: GridAction[] = [{ glyph: 'add', label: '添加管理员', onTap: add }]
  if (chatGroup.isManager && managers.length)
    actions.push({ glyph: 'remove', label: '移除管理员', onTap: remove })
  return (
    <Card>
      <h2 class={styles.heading}>管理员({chatGroup.managerIds.length})</h2>
      <div class={styles.managers}>
        <MemberGrid users={managers} actions={actions} />
      </div>
    </Card>
  )
}

export const ChatGroupManagePage = page(ChatGroupManagePageState, ({ state }) => (
  <CardsPage state={state} title="群管理">
    <LeaderCard state={state} />
    <ManagersCard state={state} />
    <Card>
      <SubSwitchAction
        title="进群确认"
        value={state.needConfirmInvitation}
        onChange={isOn => void state.setChatGroupNeedInvitationConfirm(isOn)}
      />
    </Card>
    <DangerCard text="解散群聊" onTap={() => void state.dissolutionChatGroup()} />
  </CardsPage>
))
