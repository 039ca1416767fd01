import { AIStandInSession } from '../src/model/ai_stand_in'
import { Media } from '../src/model/chat'
import { Session } from '../src/model/session'
import { Topic } from '../src/model/topic'
import { User } from '../src/model/user'
import { EmojiText } from '../src/widget/text/emoji_text'
import { MentionText } from '../src/widget/text/mention_text'
import {
  AIStandInSessionTextSpan,
  MediaTextSpan,
  TopicTextSpan,
  UserTextSpan,
} from '../src/widget/text/text_links'
import { AsrContentItem, EllipsisText, ReadMoreText, SplitTextItem } from '../src/widget/text/whole_texts'
import { people } from './demo'
import { Phone, Row, Shown } from './phone'

const atUserMap = new Map([
  ['li', '李小明'],
  ['zhang', '张三'],
  ['zhang2', '张三丰'],
  ['all', '所有人'],
])
const text = '@李小明 和@张三丰 周末去爬山吗？[太阳][耶耶耶]\n@所有人 记得带水[开心]，别像上次那样忘记了'

export default () => (
  <Phone>
    <Shown name="EmojiText in lines of 14, 18 and 30; hidden pictures">
      {[14, 18, 30].map(size => (
        <p key={size} style={{ fontSize: `${size}px` }}>
          <EmojiText text="今天[哈哈]天气真好[太阳]，一起去公园走走吧[爱心][爱心]，好不好？[xy][开心]" />
        </p>
      ))}
      <EmojiText text="今天[哈哈]天气" transparentImage />
    </Shown>
    {([undefined, 'plain', 'underlined', 'green'] as const).map(look => (
      <Shown key={look} name={`MentionText ${look ?? ''}`}>
        <p style="color: #a0a0a0; font-size: 18px">
          <MentionText text={text} atUserMap={atUserMap} look={look} />
        </p>
      </Shown>
    ))}
    <Shown name="links">
      <p>
        <UserTextSpan user={User.of({ id: 'me', name: '我' })} />
        评论了
        <UserTextSpan class="green" user={User.fromSimpleUser(people[0]!)} />
        的
        <MediaTextSpan media={new Media()} />，<TopicTextSpan session={new Session()} topic={new Topic()} />，
        <AIStandInSessionTextSpan chatUser={people[0]!} session={new AIStandInSession()} />
      </p>
    </Shown>
    <Shown name="EllipsisText: 1 line, 12 characters; 2 lines; with a prefix">
      <EllipsisText text={text} maxLines={1} maxLength={12} atUserMap={atUserMap} />
      <EllipsisText text={text.repeat(3)} maxLines={2} atUserMap={atUserMap} />
      <EllipsisText text="晚上见" maxLines={1} prefix={<span style="color: red">[草稿] </span>} />
    </Shown>
    <Shown name="ReadMoreText">
      <ReadMoreText text={text} maxLength={30} atUserMap={atUserMap} underline />
    </Shown>
    <Shown name="SplitTextItem">
      <SplitTextItem text="你好（笑着挥手）[欢迎]，进来坐(指向沙发)" />
    </Shown>
    <Shown name="AsrContentItem">
      <Row>
        <AsrContentItem text="我们明天早上八点在学校门口见，@李小明 你也一起来吧" atUserMap={atUserMap} />
        <AsrContentItem text="" />
        <AsrContentItem text="收到" asrGradientColors={['#d7f864', '#c4f516']} maxWidth={100} />
      </Row>
    </Shown>
  </Phone>
)
