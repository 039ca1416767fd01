import { MediaSettingSynchronizedEvent, MessageSettingSynchronizedEvent } from '../../../eventbus/events'
import { PrefsMediaSetting } from '../../../manager/settings/prefs_media_setting'
import { PrefsMessageSetting } from '../../../manager/settings/prefs_message_setting'
import { ServerSetting } from '../../../manager/settings/server_setting'
import { page, PageState } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { PreferenceData } from '../../../utils/preferences'
import { SubItem, SubSwitchAction } from '../../../widget/setting_rows'
import { Card, SettingFrame } from './setting_frame'
import { showWheelSheet } from './sheets'

interface SwitchRow {
  title: string
  setting: ServerSetting<boolean>
}

interface LimitRow {
  title: string
  suffix: string
  setting: ServerSetting<number>
}

const messageSwitches: SwitchRow[] = [
  {
    title: '消息通知显示详情',
    setting: new ServerSetting(
      PreferenceData.showNotificationDetail,
      show => HttpApi.setShowNotificationDetail({ show }),
      PrefsMessageSetting,
    ),
  },
  {
    title: '应用内显示通知横幅',
    setting: new ServerSetting(
      PreferenceData.showInAppNotification,
      show => HttpApi.setShowInAppNotification({ show }),
      PrefsMessageSetting,
    ),
  },
]

const mediaSwitches: SwitchRow[] = [
  {
    title: '允许非好友评论你的动态',
    setting: new ServerSetting(
      PreferenceData.allowNotFriendCommentMedia,
      allow => HttpApi.setAllowNotFriendCommentMedia({ allow }),
      PrefsMediaSetting,
    ),
  },
  {
    title: '允许非好友点赞你的动态',
    setting: new ServerSetting(
      PreferenceData.allowNotFriendLikeMedia,
      allow => HttpApi.setAllowNotFriendLikeMedia({ allow }),
      PrefsMediaSetting,
    ),
  },
  {
    title: '允许非好友点赞你的动态评论',
    setting: new ServerSetting(
      PreferenceData.allowNotFriendLikeMediaComment,
      allow => HttpApi.setAllowNotFriendLikeMediaComment({ allow }),
      PrefsMediaSetting,
    ),
  },
]

const limitChoices = [1000, 5000]
const mediaLimits: LimitRow[] = [
  {
    title: '你的每条动态评论上限',
    suffix: '条评论',
    setting: new ServerSetting(
      PreferenceData.maxMediaComment,
      maxNum => HttpApi.setMaxMediaComment({ maxNum }),
      PrefsMediaSetting,
    ),
  },
  {
    title: '你的每条动态点赞上限',
    suffix: '个赞',
    setting: new ServerSetting(
      PreferenceData.maxMediaLike,
      maxNum => HttpApi.setMaxMediaLike({ maxNum }),
      PrefsMediaSetting,
    ),
  },
  {
    title: '你的每条动态评论点赞上限',
    suffix: '个赞',
    setting: new ServerSetting(
      PreferenceData.maxMediaCommentLike,
      maxNum => HttpApi.setMaxMediaCommentLike({ maxNum }),
      PrefsMediaSetting,
    ),
  },
]

class SettingPageState extends PageState {
  /** A change whose reply was lost is looked up, perhaps only once the connection returns: then `lookedUp` tells. */
  protected follow(
    settings: { setting: Pick<ServerSetting<boolean>, 'watch'> }[],
    lookedUp: new () => object,
  ) {
    for (const { setting } of settings) this.endWith(setting.watch(() => this.redraw()))
    this.listen(lookedUp, () => this.redraw())
  }
}

class MessageSettingPageState extends SettingPageState {
  override initState() {
    this.follow(messageSwitches, MessageSettingSynchronizedEvent)
  }
}

class MediaSettingPageState extends SettingPageState {
  override initState() {
    this.follow([...mediaSwitches, ...mediaLimits], MediaSettingSynchronizedEvent)
  }

  async chooseLimit({ title, suffix, setting }: LimitRow) {
    const index = await showWheelSheet({ title, labels: limitChoices.map(limit => limit + suffix), index: 0 })
    if (index !== undefined) await setting.change(limitChoices[index]!)
  }
}

const Switches = ({ rows }: { rows: SwitchRow[] }) => (
  <Card>
    {rows.map(({ title, setting }) => (
      <SubSwitchAction
        key={title}
        title={title}
        value={setting.value}
        onChange={value => void setting.change(value)}
      />
    ))}
  </Card>
)

/** How new messages make themselves known. */
export const MessageSettingPage = page(MessageSettingPageState, ({ state }) => (
  <SettingFrame state={state} title="消息设置">
    <Switches rows={messageSwitches} />
  </SettingFrame>
))

/** Who may react to the user's posts, and how often. */
export const MediaSettingPage = page(MediaSettingPageState, ({ state }) => (
  <SettingFrame state={state} title="动态设置">
    <Switches rows={mediaSwitches} />
    <Card gapAbove={15}>
      {mediaLimits.map(row => (
        <SubItem
          key={row.title}
          title={row.title}
          subText={row.setting.value + row.suffix}
          onTap={() => void state.chooseLimit(row)}
        />
      ))}
    </Card>
  </SettingFrame>
))
