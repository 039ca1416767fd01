import { expect, test } from 'vitest'
import { account } from '../../model/account'
import { type Chat, Media } from '../../model/chat'
import { allChatTypes, ChatType } from '../../model/enum/chat_type'
import { type SimpleUser, User } from '../../model/user'
import { comment, li, me, sampleMessage, session, standIn, voice } from '../../testing/sample_messages'
import { chatKindOf, contentOf } from './chat_kinds'
import { plainText } from './notice_lines'

account.loginUser = User.of({ id: 'me' })

/** The line of a message, with all that isn't plain words in brackets. */
function lineOf(type: ChatType, parts: Partial<Chat>): string {
  const { body } = contentOf(sampleMessage(type, parts), session)
  if (!('runs' in body)) return body.type
  return body.runs.map(run => (typeof run === 'string' ? run : `[${plainText([run])}]`)).join('')
}

const postOf = (user: SimpleUser) => ({ media: Media.of({ user }) })
const commentBy = (sender: SimpleUser) => ({ content: comment({ sender, content: '好' }) })

// 李小雨 sends, 张三 wrote the post and 王大鹏 the comment, unless a case says otherwise.
test.each<[keyof typeof ChatType, Partial<Chat>, string]>([
  ['Withdraw', { sender: me() }, '[你]撤回了一条消息'],
  ['InviteChatGroupMembers', {}, '[李小雨]邀请[张三]、[王大鹏]加入群聊'],
  ['InviteChatGroupMembers', { content: '[]' }, '[李小雨]邀请加入群聊'],
  ['SetChatGroupName', {}, '[李小雨]修改群名为“周末爬山”'],
  ['SetChatGroupAnnouncement', { content: '集合' }, '[李小雨]发布了群公告：[集合]'],
  ['RemoveChatGroupManagersChatContent', {}, '[李小雨]取消了[王大鹏]的管理员角色'],
  ['JoinChatGroupFromQRCodeChatContent', {}, '[李小雨]通过扫描[张三]生成的二维码加入群聊'],
  ['JoinChatGroupFromQRCodeChatContent', { content: '' }, '[李小雨]通过扫描二维码加入群聊'],
  ['AutoChangeChatGroupLeader', { sender: undefined }, '群管理权自动转让给[王大鹏]'],
  ['SetSessionTopicNotPublic', {}, '[李小雨]设置[话题]为仅群成员可见'],
  ['AIStandInSessionEnd', {}, '[李小雨]完成了[AI分身聊天]，AI分身聊天报告已自动生成。'],
  ['AIStandInSessionEnd', { content: standIn(true) }, '[李小雨]主动结束了[AI分身聊天]'],
  ['MediaAudioChatNotify', {}, '[李小雨]也向[张三]的[动态]发送了一条语音'],
  ['MediaLikeNotify', postOf(li), '[李小雨]也点赞了TA的[动态]'],
  ['MediaLikeNotify', { sender: me(), ...postOf(me()) }, '[你]也点赞了[你]的[动态]'],
  ['MediaContentLike', postOf(li), '[李小雨]点赞了[李小雨]发布的[动态]中的文字'],
  [
    'MediaChatLike',
    { content: comment({ audio: voice() }) },
    '[李小雨]点赞了[王大鹏]在[张三]发布的[动态]下的语音评论',
  ],
  [
    'MediaChatLike',
    { ...postOf(me()), ...commentBy(me()) },
    '[李小雨]点赞了[你]在[你]发布的[动态]下的文字评论',
  ],
  [
    'MediaChatLike',
    { ...postOf(li), ...commentBy(li) },
    '[李小雨]点赞了[李小雨]在TA发布的[动态]下的文字评论',
  ],
  [
    'MediaChatLike',
    { ...postOf(li), ...commentBy(me()) },
    '[李小雨]点赞了[你]在[李小雨]发布的[动态]下的文字评论',
  ],
  [
    'MediaChatLike',
    { sender: me(), ...postOf(li), ...commentBy(li) },
    '[你]点赞了[李小雨]在李小雨发布的[动态]下的文字评论',
  ],
  ['MediaChatAt', postOf(li), '[李小雨]在TA发布的[动态]评论下提到了你'],
  ['MediaChatAt', { sender: me(), ...postOf(me()) }, '[你]在你发布的[动态]评论下提到了李小雨'],
  ['StartSessionTopic', { content: 'no JSON' }, 'unreadable'],
  ['SetChatGroupManagers', { content: '{}' }, 'unreadable'],
  ['MediaLike', { media: undefined }, 'unreadable'],
  ['Audio', { audio: undefined }, 'unreadable'],
])('%s, case %#', (type, parts, line) => {
  expect(lineOf(ChatType[type], parts)).toBe(line)
})

test('what the menu may do with each kind', () => {
  const kindsWith = (trait: 'isValidChatType' | 'isTextChatType' | 'hasMenu', value = true) =>
    allChatTypes.filter(type => chatKindOf(sampleMessage(type))[trait] === value)
  expect(kindsWith('isValidChatType')).toEqual([1, 2, 5, 6, 7, 9, 13, 14, 20])
  expect(kindsWith('isTextChatType')).toEqual([5, 9, 14, 20])
  expect(kindsWith('hasMenu', false)).toEqual([0, 8, 35, 36])
})
