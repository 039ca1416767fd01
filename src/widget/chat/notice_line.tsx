import { AIStandInSessionTextSpan, MediaTextSpan, TopicTextSpan, UserTextSpan } from '../text/text_links'
import type { Run } from './notice_lines'

interface NoticeLineProps {
  runs: Run[]
  /** Of the names and words that can be tapped. The rest is in the style of its surroundings. */
  linkClass?: string
  announcementClass?: string
}

export function NoticeLine({ runs, linkClass, announcementClass }: NoticeLineProps) {
  const draw = (run: Run) => {
    if (typeof run === 'string') return run
    switch (run.type) {
      case 'user':
        return <UserTextSpan class={linkClass} user={run.user} />
      case 'post':
        return <MediaTextSpan class={linkClass} media={run.media} />
      case 'topic':
        return <TopicTextSpan class={linkClass} session={run.session} topic={run.topic} />
      case 'standIn':
        return <AIStandInSessionTextSpan class={linkClass} chatUser={run.chatUser} session={run.standIn} />
      case 'announcement':
        return <span class={announcementClass}>{run.text}</span>
    }
  }
  return <>{runs.map(draw)}</>
}
