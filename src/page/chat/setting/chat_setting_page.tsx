import { ChatGroupState } from '../../../cache/groups/chat_group_cache'
import { account } from '../../../model/account'
import type { ChatGroup } from '../../../model/chat_group'
import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import { Chevron, SubItem, SubSwitchAction } from '../../../widget/setting_rows'
import { showChatGroupQRCode } from './chat_group_qr_code_dialog'
import styles from './chat_setting_page.module.css'
import { ChatSettingPageState, type SwitchName } from './chat_setting_page_state'
import { ChatGroupMemberGrid, MemberGrid } from './member_grid'
import { Card, CardsPage, DangerCard } from './setting_parts'

interface ViewProps {
  state: ChatSettingPageState
}
type GroupProps = ViewProps & { chatGroup: ChatGroup }

const Switch = ({ state, name, title }: ViewProps & { name: SwitchName; title: string }) => (
  <SubSwitchAction title={title} value={state.isOn(name)} onChange={isOn => void state.flip(name, isOn)} />
)
const TopSwitch = ({ state }: ViewProps) => <Switch state={state} name="top" title="置顶聊天记录" />
const ClearCard = ({ state }: ViewProps) => (
  <DangerCard text="清空聊天记录" onTap={() => void state.clearHistory()} />
)

const NoticeCard = ({ text }: { text: string }) => (
  <Card>
    <p class={styles.notice}>
      <Glyph name="error" size={22} color="var(--accent)" />
      {text}
    </p>
  </Card>
)

function MemberCard({ state, chatGroup }: GroupProps) {
  const { headerMembers, memberIds } = chatGroup
  return (
    <Card>
      <div class={styles.members}>
        <ChatGroupMemberGrid chatGroup={chatGroup} users={state.shownMembers} />
      </div>
      {headerMembers.length < memberIds.length && (
        <button
          class={styles.allMembers}
          onClick={() => void appNavigator.push('/chatGroupMembers', { chatGroup })}
        >
          查看全部{memberIds.length}位成员
          <Chevron />
        </button>
      )}
    </Card>
  )
}

function GroupCards({ state, chatGroup }: GroupProps) {
  const { name, remark, announcement, nicknames } = chatGroup
  const open =
    (route: `/setChatGroup${'Name' | 'Remark' | 'Announcement' | 'Nickname'}` | '/chatGroupManage') => () =>
      void appNavigator.push(route, { chatGroup })
  const qrCode = (
    <CustomIcon iconType={IconType.QRCode} iconWidth={18} iconColor="var(--text-soft)" strokeWidth={1.5} />
  )
  return (
    <>
      <MemberCard state={state} chatGroup={chatGroup} />
      <Card>
        <SubItem title="群聊名称" subText={name || '未设置'} onTap={open('/setChatGroupName')} />
        <SubItem title="群二维码" subText={qrCode} onTap={() => showChatGroupQRCode(chatGroup)} />
        <SubItem title="群备注" subText={remark} onTap={open('/setChatGroupRemark')} />
        <SubItem
          title="群公告"
          subText={announcement ? '' : '未设置'}
          detail={announcement}
          onTap={open('/setChatGroupAnnouncement')}
        />
      </Card>
      <Card>
        <SubItem
          title="我在本群昵称"
          subText={nicknames.get(account.loginUserId)}
          onTap={open('/setChatGroupNickname')}
        />
        <SubSwitchAction
          title="显示群成员昵称"
          value={!state.isOn('hideNickname')}
          onChange={isShown => void state.flip('hideNickname', !isShown)}
        />
      </Card>
      {chatGroup.isLeader && (
        <Card>
          <SubItem title="群管理" onTap={open('/chatGroupManage')} />
        </Card>
      )}
    </>
  )
}

function NormalView({ state }: ViewProps) {
  const { chatGroup, chatUser } = state.session
  return (
    <>
      {chatGroup ? (
        <GroupCards state={state} chatGroup={chatGroup} />
      ) : (
        chatUser &&
        !chatUser.isSystemAccount && (
          <Card>
            <div class={styles.members}>
              <MemberGrid users={[chatUser]} />
            </div>
          </Card>
        )
      )}
      <Card>
        <Switch state={state} name="doNotDisturb" title="消息免打扰" />
        <TopSwitch state={state} />
      </Card>
      <ClearCard state={state} />
      {chatGroup && <DangerCard text="退出群聊" onTap={() => void state.exitChatGroup(chatGroup)} />}
    </>
  )
}

const NotMemberView = ({ state }: ViewProps) => (
  <>
    <NoticeCard text="你已不在本群" />
    <Card>
      <TopSwitch state={state} />
    </Card>
    <ClearCard state={state} />
  </>
)

const EndedView = ({ state, state: { session } }: ViewProps) => (
  <>
    <NoticeCard text={session.chatGroup?.state === ChatGroupState.Removed ? '你已退出本群' : '本群已解散'} />
    <Card>
      <SubItem title="查找聊天记录" onTap={() => void appNavigator.push('/searchChat', { session })} />
    </Card>
    <Card>
      <TopSwitch state={state} />
    </Card>
    <ClearCard state={state} />
    <div class={styles.end} />
  </>
)

const views = { normal: NormalView, notMember: NotMemberView, ended: EndedView }

/** 聊天详情: the settings of a conversation, and the hub of a group. */
export const ChatSettingPage = page(ChatSettingPageState, ({ state }) => {
  const View = views[state.view]
  return (
    <CardsPage state={state} title="聊天详情">
      <View state={state} />
    </CardsPage>
  )
})
