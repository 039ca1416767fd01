import { useLayoutEffect, useRef } from 'preact/hooks'
import { TextButton } from '../../widget/bars'
import { page } from '../../navigation/page_state'
import { useObjectUrl } from '../../widget/pictures/use_object_url'
import { toUnits } from '../../widget/screen'
import { getCropRect } from './crop_geometry'
import styles from './crop_page.module.css'
import { CropPageState, type Point } from './crop_page_state'

/** Moves a picture with one finger and zooms it with two. */
function Picture({ state, isRound }: { state: CropPageState; isRound: boolean }) {
  const place = useRef<HTMLDivElement>(null)
  const fingers = useRef(new Map<number, Point>())
  const address = useObjectUrl(state.file ?? state.args.file)

  useLayoutEffect(() => {
    const element = place.current!
    const measure = () => state.resize({ width: element.clientWidth, height: element.clientHeight })
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    return () => observer.disconnect()
  }, [])

  const follow = ({ pointerId, clientX, clientY }: PointerEvent) => {
    const { left, top } = place.current!.getBoundingClientRect()
    fingers.current.set(pointerId, { x: toUnits(clientX - left), y: toUnits(clientY - top) })
    return [...fingers.current.values()]
  }
  const release = ({ pointerId }: PointerEvent) => {
    fingers.current.delete(pointerId)
    state.startGesture([...fingers.current.values()])
  }
  const rect = state.imageRect
  return (
    <div
      ref={place}
      class={styles.picture}
      onPointerDown={event => {
        place.current!.setPointerCapture(event.pointerId)
        state.startGesture(follow(event))
      }}
      onPointerMove={event => fingers.current.has(event.pointerId) && state.updateGesture(follow(event))}
      onPointerUp={release}
      onPointerCancel={release}
    >
      {rect && (
        <img
          src={address}
          alt="要剪裁的图片"
          draggable={false}
          style={{
            width: `${rect.width}px`,
            height: `${rect.height}px`,
            transform: `translate(${rect.left}px, ${rect.top}px)`,
          }}
        />
      )}
      <div
        class={styles.window}
        data-round={isRound}
        style={{ width: `${getCropRect(state.screen).width}px` }}
      />
    </div>
  )
}

const square = '1:1'
const ratios = ['原始比例', square, '3:2', '4:3', '16:9']

/** A portrait is square, so the choice is locked. */
const Ratios = () => (
  <div class={styles.ratios} role="radiogroup" aria-label="剪裁比例">
    {ratios.map(ratio => (
      <button key={ratio} role="radio" aria-checked={ratio === square} disabled={ratio !== square}>
        {ratio}
      </button>
    ))}
  </div>
)

const cropPage = (isRound: boolean) =>
  page(CropPageState, ({ state }) => (
    <main class={styles.page}>
      <Picture state={state} isRound={isRound} />
      {state.args.isFromPicker && (
        <>
          <h1 class={styles.title}>剪裁图片</h1>
          <Ratios />
        </>
      )}
      <div class={styles.bar}>
        <TextButton text="取消" textColor="#fffc" onTap={() => state.pop()} />
        <TextButton text="确定" textColor="#fffc" onTap={() => void state.getCropImage()} />
      </div>
    </main>
  ))

/** For portraits, which are shown round. Either gives a square. */
export const CropPhotoPage = cropPage(true)
export const CropUserCoverPage = cropPage(false)
