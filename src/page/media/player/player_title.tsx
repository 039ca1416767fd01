import type { SimpleUser } from '../../../model/user'
import { HeaderPlayerView, MediaPlayerView } from '../../../widget/avatars/player_headers'

/** Whose posts are played. */
export const PlayerTitle = ({ isFromFriend, author }: { isFromFriend: boolean; author: SimpleUser }) => (
  <>
    {isFromFriend ? <MediaPlayerView /> : <HeaderPlayerView user={author} />}
    {isFromFriend ? '好友动态' : '个人动态'}
  </>
)
