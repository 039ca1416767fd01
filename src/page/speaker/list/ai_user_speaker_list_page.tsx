import { createSpeaker } from '../../../manager/sound/create_speaker'
import { page } from '../../../navigation/page_state'
import { PagedFooter, TipView } from '../../../widget/state_views'
import { Frame } from '../../../widget/frame'
import { PersonalGrid } from './speaker_grids'
import { AIUserSpeakerListPageState } from './speaker_list_states'

export const AIUserSpeakerListPage = page(AIUserSpeakerListPageState, ({ state }) => {
  const { list } = state
  return (
    <Frame title="专属AI语音机器人" onBack={() => state.pop()} onNearEnd={list.onNearEnd}>
      {list.isEmpty ? (
        <TipView
          image="images/ic_no_data.png"
          text={'还没有专属\nAI语音机器人呢'}
          buttonText="创建"
          onTap={() => void createSpeaker()}
        />
      ) : (
        <>
          <PersonalGrid state={state} opensDetail />
          <PagedFooter list={list} />
        </>
      )}
    </Frame>
  )
})
