import styles from './bottom_menu.module.css'
import { appNavigator } from '../../navigation/navigator'
import { page, PageState } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import { Sheet } from './sheet'

/** Everything that the one action sheet can offer, each with its label. */
export enum BottomMenuAction {
  DeleteUser = '删除好友',
  RemarkUser = '备注好友',
  DetailMedia = '查看动态详情',
  DeleteMedia = '删除动态',
  ComplaintMedia = '投诉',
  ToUserProfile = '前往TA的主页',
  Cancel = '取消',
  CollectionUser = '收藏名片',
  CancelCollectionUser = '取消收藏名片',
  TopSession = '置顶对话框',
  HideSession = '隐藏对话框',
  DoNotDisturbSession = '消息免打扰',
  DeleteSession = '删除聊天记录',
  CancelTopSession = '取消置顶对话框',
  CancelDoNotDisturbSession = '消息提醒',
  DeleteNotification = '删除所有通知',
  DeleteCollection = '取消收藏',
  EditMediaPermissionType = '修改发布范围',
  EditAISpeakerName = '修改机器人名称',
  UpdateAISpeakerAvatar = '更新机器人头像',
  DeleteAISpeaker = '删除机器人',
  ShareMedia = '分享动态',
  ShareAISpeaker = '分享机器人',
  ShareAudio = '分享语音',
  DownloadAudio = '下载语音',
  StopTopic = '关闭话题',
  EditTopicPermissionType = '修改可见范围',
  PublicAIActorPermissionType = '公开可见',
  PrivacyAIActorPermissionType = '仅自己可见',
}

class BottomMenuState extends PageState<{ actions: BottomMenuAction[] }, BottomMenuAction> {}

const BottomMenuWidget = page(BottomMenuState, ({ state }) => (
  <Sheet class={styles.panel} role="menu" onClose={() => state.pop()}>
    {[...state.args.actions, BottomMenuAction.Cancel].map(action => (
      <button key={action} class={styles.action} role="menuitem" onClick={() => state.pop(action)}>
        <span>{action}</span>
      </button>
    ))}
  </Sheet>
))

/** Lets the user choose an action, with 取消 below the others. The sheet has closed when the choice is known. */
export async function showBottomMenu(actions: BottomMenuAction[]): Promise<BottomMenuAction | undefined> {
  const action = await appNavigator.show(BottomMenuWidget, { actions }, routeKinds.actionSheet)
  return action === BottomMenuAction.Cancel ? undefined : action
}
