import { AISpeakerType } from '../src/model/enum/enums'
import { actors } from './actors'
import { history, welcome } from './api'
import { people, serviceAccountId } from './people'
import { portrait, type Look } from './portraits'
import { addSpeaker, offerNewVoice, speakers } from './speakers'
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

welcome((tools, { id }) => offerNewVoice(tools, id))

const characters: [name: string, tag: string, brief: string, prompt: string, look: Look][] = [
  [
    '图书管理员小白',
    '学习',
    '总能找到你需要的那本书。',
    '你是一位温柔的图书管理员，说话轻声细语。',
    { background: 'E3D5CA', clothes: '6D597A', hair: '2B2523', hairstyle: 'bun', glasses: true },
  ],
  [
    '深夜食堂老板',
    '陪伴',
    '再晚，也有一碗热汤面。',
    '你是深夜食堂的老板，话不多，但很会听人说话。',
    { background: '3D405B', clothes: 'F4F1DE', hair: '1F1B1A', hairstyle: 'short' },
  ],
  [
    '健身教练阿力',
    '生活',
    '再来一个！最后一个！',
    '你是一位精力充沛的健身教练，句句都在鼓励人。',
    { background: 'F2CC8F', clothes: 'E07A5F', hair: '4A2F27', hairstyle: 'short' },
  ],
  [
    '星际旅行者诺亚',
    '陪伴',
    '刚从猎户座回来，给你带了石头。',
    '你是来自未来的旅行者，对地球的一切都感到新奇。',
    { background: '22223B', clothes: '9A8C98', hair: 'C9ADA7', hairstyle: 'long' },
  ],
]

history(({ world, storage }) => {
  const voices = [...speakers(world).values()]
  for (const [at, [name, tag, brief, systemPrompt, look]] of characters.entries()) {
    const id = world.newId()
    const avatar = `d/ai_actor/${id}/image`
    storage.put(avatar, portrait(look), 'image/png')
    const { id: speakerId } = voices[at % voices.length]!
    const texts = { name, tag, brief, systemPrompt, descAudioState: '' }
    actors(world).set(id, { id, userId: serviceAccountId, avatar, speakerId, isPublic: true, ...texts })
  }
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
