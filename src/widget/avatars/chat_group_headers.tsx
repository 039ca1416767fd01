import type { SimpleUser } from '../../model/user'
import styles from './avatars.module.css'
import { Header } from './header'

const maxShown = 4

/** How far from the middle the pictures stand, how large they are, and the angle of the first. */
const circles: Record<number, [radius: number, size: number, start: number]> = {
  2: [10, 18, 0],
  3: [11, 16, Math.PI / 6],
  4: [11.5, 14, -Math.PI / 4],
}

/** A group's picture, made of those of its first members. */
export function ChatGroupHeaders({ members, size = 50 }: { members: SimpleUser[]; size?: number }) {
  const [first, ...others] = members.slice(0, maxShown)
  // The first member lies on top.
  const shown = first ? [...others, first] : []
  const [radius, memberSize, start] = circles[shown.length] ?? [0, 14, 0]
  return (
    <span class={styles.group} style={{ width: `${size}px`, height: `${size}px` }}>
      {shown.map((member, index) => {
        const angle = start + (index * 2 * Math.PI) / shown.length
        const [x, y] = [radius * Math.cos(angle), radius * Math.sin(angle)]
        return (
          <span key={member.id} style={{ transform: `translate(${x}px, ${y}px)` }}>
            <Header avatar={member.avatarThumbnail} size={memberSize} borderColor="#fff" borderWidth={1.5} />
          </span>
        )
      })}
    </span>
  )
}
