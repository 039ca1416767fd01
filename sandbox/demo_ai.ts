import { AISpeakerType } from '../src/model/enum/enums'
import { history, welcome } from './api'
import { people, serviceAccountId } from './people'
import { portrait, type Look } from './portraits'
import { addSpeaker, offerNewVoice } from './speakers'
import { makeStandIn, questions } from './stand_ins'

const officialVoices: [name: string, pitch: number, type: AISpeakerType, look: Look][] = [
  [
    '小溪',
    68,
    AISpeakerType.Official,
    { background: 'BDE0FE', clothes: '4D908E', hair: '2B2523', hairstyle: 'long' },
  ],
  [
    '阿森',
    28,
    AISpeakerType.Official,
    { background: 'CAFFBF', clothes: '386641', hair: '1F1B1A', hairstyle: 'short' },
  ],
  [
    '云朵',
    82,
    AISpeakerType.Official,
    { background: 'FFC8DD', clothes: 'F28482', hair: '7B4B2A', hairstyle: 'bun' },
  ],
  [
    '老周',
    15,
    AISpeakerType.Official,
    { background: 'E5E5E5', clothes: '495057', hair: '8D8D8D', hairstyle: 'short', glasses: true },
  ],
  [
    '闪电',
    55,
    AISpeakerType.Speed,
    { background: 'FFF3B0', clothes: 'E09F3E', hair: '2B2523', hairstyle: 'short' },
  ],
  [
    '微风',
    72,
    AISpeakerType.Speed,
    { background: 'D8F3DC', clothes: '52B788', hair: '4A2F27', hairstyle: 'long' },
  ],
]

history(tools => {
  for (const [name, pitch, modelType, look] of officialVoices) {
    const speaker = addSpeaker(tools, { ownerId: serviceAccountId, name, pitch, modelType })
    speaker.avatar = `d/ai_of_spk/${speaker.id}/image`
    tools.storage.put(speaker.avatar, portrait(look), 'image/png')
  }
})

// One voice that can speak already, and one that waits to be trained.
welcome((tools, { id }) => {
  addSpeaker(tools, { ownerId: id, name: '电台腔', modelType: AISpeakerType.User, isPublic: false })
  return offerNewVoice(tools, id)
})

const ownersOfStandIns = ['李小雨', '陈晨', '林夏', '孙悦']

history(tools => {
  for (const person of people(tools.world).values()) {
    if (!ownersOfStandIns.includes(person.profile.name)) continue
    const answers = questions.map(
      ({ key, option }) => [key, [tools.world.pick(option)]] as [string, string[]],
    )
    makeStandIn(tools, person, new Map(answers))
  }
})

history(tools => {
  const friend = [...people(tools.world).values()].find(({ profile }) => profile.name === '李小雨')!
  addSpeaker(tools, {
    ownerId: friend.profile.id,
    name: '小雨的声音',
    pitch: 75,
    modelType: AISpeakerType.User,
  })
})
