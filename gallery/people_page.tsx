/*
 * Shows the avatars, the group headers, the chat session headers and the name texts side by side
 * in their variants. Everything is drawn from the demo people, from groups made by groupOf and
 * from the four sessions below; nothing here keeps state, so a change of sample data is all it
 * takes to show another case.
 */
import { Session } from '../src/model/session'
import { ChatGroupHeaders } from '../src/widget/avatars/chat_group_headers'
import { ChatBody, ChatHeader, ChatTitle } from '../src/widget/avatars/chat_headers'
import { Header } from '../src/widget/avatars/header'
import { HeaderPlayerView, MediaPlayerView, RowChatGroupHeaders } from '../src/widget/avatars/player_headers'
import { RemarkText } from '../src/widget/text/remark_text'
import { groupOf, people } from './demo'
import { Phone, Row, Shown } from './phone'

const latestMsg = '[哈哈]你好，今天晚上一起吃饭吗？我请客'
/**
 * One session for each sessionType from 0 to 3. Type 1 brings a chatUser and type 2 a chatGroup,
 * while the other two have only their text, so the header and title must manage without either.
 * The ids serve as keys below and must differ.
 */
const sessions = [
  Session.of({ sessionId: 'li', sessionType: 1, chatUser: people[0], latestMsg }),
  Session.of({ sessionId: 'group', sessionType: 2, chatGroup: groupOf(5, '周末爬山'), latestMsg }),
  Session.of({ sessionId: 'notice', sessionType: 3, latestMsg: '王芳请求加你为好友' }),
  Session.of({ sessionId: 'new', sessionType: 0, latestMsg: '新的消息' }),
]

/**
 * The non-null marks rely on at least three demo people. Header is also given a plain path and a
 * colour string in place of a person's thumbnail. Angles are in radians: -Math.PI / 5 is -36° and
 * -Math.PI / 4 is -45°. The member counts run past the small groups, to 30 and 20, to show what
 * happens to a crowd.
 */
export default () => (
  <Phone>
    <Shown name="Header">
      <Row>
        {people.map(({ id, avatarThumbnail }) => (
          <Header key={id} avatar={avatarThumbnail} size={45} />
        ))}
        <Header avatar="a/picture" size={80} borderWidth={3} borderColor="#d7ff24" onTap={() => {}} />
        <Header avatar="0xFF3366CC" size={25} />
      </Row>
    </Shown>
    <Shown name="ChatGroupHeaders of 0, 1, 2, 3, 4 and 30">
      <Row>
        {[0, 1, 2, 3, 4, 30].map(count => (
          <ChatGroupHeaders key={count} members={groupOf(count).headerMembers} />
        ))}
      </Row>
    </Shown>
    <Shown name="HeaderPlayerView, MediaPlayerView">
      <Row>
        <HeaderPlayerView user={people[0]!} />
        <HeaderPlayerView user={people[1]!} playAngle={-Math.PI / 5} />
        <HeaderPlayerView user={people[2]!} showPlayLine={false} />
        <MediaPlayerView />
        <MediaPlayerView angle={-Math.PI / 4} />
        <HeaderPlayerView user={people[1]!} borderWidth={20} iconWidth={60} />
      </Row>
    </Shown>
    <Shown name="RowChatGroupHeaders">
      <Row>
        {[1, 3, 5, 20].map(count => (
          <RowChatGroupHeaders
            key={count}
            members={groupOf(count).headerMembers}
            chatGroup={groupOf(count, count % 2 ? '周末爬山' : '')}
          />
        ))}
      </Row>
    </Shown>
    <Shown name="ChatHeader, ChatTitle, ChatBody">
      {sessions.map(session => (
        <Row key={session.sessionId}>
          <ChatHeader session={session} />
          <div>
            <ChatTitle session={session} />
            <ChatBody session={session} />
          </div>
        </Row>
      ))}
    </Shown>
    <Shown name="RemarkText: remark, name, neither, withAt, not a friend">
      <Row>
        {people.slice(0, 4).map(user => (
          <RemarkText key={user.id} user={user} />
        ))}
        <RemarkText user={people[0]!} withAt />
        <RemarkText user={people[2]!} showNotFriendTip />
        <RemarkText chatGroup={groupOf(3)} />
      </Row>
    </Shown>
  </Phone>
)
