import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import { appNavigator } from '../../../navigation/navigator'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { useLongPress } from '../../../widget/gestures/use_long_press'
import { whilePresent } from '../../../widget/gestures/while_present'
import styles from './squares.module.css'

interface MediaAlbumItemProps {
  /** The picture that is shown first. */
  index: number
  urls: string[]
  onLongPress: (index: number, held: Element) => void
}

/** A post's pictures, to be swiped one by one. Their neighbours look in from the sides. */
export function MediaAlbumItem({ index: firstIndex, urls, onLongPress }: MediaAlbumItemProps) {
  const [index, setIndex] = useState(firstIndex)
  const pager = useRef<HTMLDivElement>(null)
  const held = useLongPress(() => onLongPress(index, pager.current!))
  const pageWidth = () => pager.current!.firstElementChild!.clientWidth
  useLayoutEffect(() => {
    if (firstIndex) pager.current!.scrollLeft = firstIndex * pageWidth()
  }, [])
  return (
    <div class={styles.album} {...held}>
      <div
        ref={pager}
        class={styles.pager}
        onScroll={whilePresent(({ scrollLeft }) => setIndex(Math.round(scrollLeft / pageWidth())))}
      >
        {urls.map((url, at) => (
          <button
            key={at}
            class={styles.picture}
            aria-label={`图片${at + 1}`}
            aria-current={at === index}
            onClick={() => void appNavigator.push('/gallery', { index, urls })}
          >
            <CachedImage url={url} />
          </button>
        ))}
      </div>
      {urls.length > 1 && <span class={styles.caption}>{`${index + 1}/${urls.length}`}</span>}
    </div>
  )
}
