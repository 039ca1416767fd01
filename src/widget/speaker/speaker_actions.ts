import { eventBus } from '../../eventbus/event_bus'
import { EditAISpeakerEvent, NewAISpeakerEvent } from '../../eventbus/events'
import { addressOf, PrefsAISpeakerSetting } from '../../manager/settings/prefs_ai_speaker_setting'
import { account } from '../../model/account'
import type { AISpeaker } from '../../model/ai_speaker'
import type { Audio } from '../../model/audio'
import { appNavigator } from '../../navigation/navigator'
import { HttpApi } from '../../net/http_api'
import { showErrorSnackBar } from '../../utils/message'
import { BottomMenuAction, showBottomMenu } from '../dialogs/bottom_menu'
import { confirmDialog } from '../dialogs/confirm_dialog'

export const toSpeakerDetail = (speaker: AISpeaker) =>
  void appNavigator.push('/ai_speaker_detail', addressOf(speaker))

export const toSpeakerShare = (speaker: AISpeaker) => void appNavigator.push('/aiSpeakerShare', { speaker })

export const isOwnSpeaker = ({ user }: AISpeaker) => user.id === account.loginUser?.id
export const canShareSpeaker = (speaker: AISpeaker) => speaker.isAvailable && isOwnSpeaker(speaker)

/** Names the playback of a voice's sample or phrase. */
export const sampleIdOf = ({ id }: Audio) => `${id}SampleAudio`

interface OwnerActions {
  onRenamed: (speaker: AISpeaker) => void
  onDeleted: () => void
  /** Without it the menu offers no new avatar. */
  changeAvatar?: () => Promise<void>
}

/** Offers what the owner of a personal voice can do with it, and does what he chooses. */
export async function showSpeakerMenu(
  speaker: AISpeaker,
  { onRenamed, onDeleted, changeAvatar }: OwnerActions,
) {
  const { ShareAISpeaker, UpdateAISpeakerAvatar, EditAISpeakerName, DeleteAISpeaker } = BottomMenuAction
  const action = await showBottomMenu([
    ...(canShareSpeaker(speaker) ? [ShareAISpeaker] : []),
    ...(changeAvatar ? [UpdateAISpeakerAvatar] : []),
    EditAISpeakerName,
    DeleteAISpeaker,
  ])
  if (action === ShareAISpeaker) toSpeakerShare(speaker)
  else if (action === UpdateAISpeakerAvatar) await changeAvatar?.()
  else if (action === DeleteAISpeaker) await deleteSpeaker(speaker, onDeleted)
  else if (action === EditAISpeakerName) {
    const renamed = await appNavigator.push('/editAISpeakerName', { speaker })
    if (renamed) onRenamed(renamed)
  }
}

function deleteSpeaker(speaker: AISpeaker, onDeleted: () => void) {
  const isSameAccount = account.watch()
  return confirmDialog(`确定删除「${speaker.name}」吗？删除后无法找回哦`, {
    async action() {
      const { code, msg } = await HttpApi.deleteSpeaker(addressOf(speaker))
      if (code !== 0) showErrorSnackBar(msg)
      else if (isSameAccount()) {
        PrefsAISpeakerSetting.forgetSpeaker(speaker)
        onDeleted()
        eventBus.fire(new NewAISpeakerEvent())
        eventBus.fire(new EditAISpeakerEvent())
      }
      return true
    },
  })
}
