import { useEffect, useRef, useState } from 'preact/hooks'
import { UserCache } from '../../cache/people/user_cache'
import type { SimpleUser, User } from '../../model/user'
import { runBusy } from '../../utils/run_busy'
import { RippleButton } from '../buttons'
import { addFriend } from './add_friend'

interface AddFriendButtonProps {
  user: User | SimpleUser
  width?: number
  height?: number
}

/** Shows only once the store has said that this is neither a friend nor the user. */
export function AddFriendButton({ user, width = 80, height = 35 }: AddFriendButtonProps) {
  const [strangerId, setStrangerId] = useState<string>()
  const request = useRef({ isRunning: false }).current
  useEffect(() => {
    void UserCache.isFriend(user.id).then(isFriend => isFriend || setStrangerId(user.id))
  }, [user.id])
  const add = () => void runBusy(request, 'isRunning', () => addFriend(user))
  return strangerId === user.id ? (
    <RippleButton width={width} height={height} buttonText="加好友" onTap={add} />
  ) : null
}
