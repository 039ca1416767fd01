import type { AIStandInSetting } from '../../../model/ai_stand_in'
import { appNavigator } from '../../../navigation/navigator'
import { RippleButton } from '../../../widget/buttons'
import { createStandIn } from '../../../widget/create_stand_in'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import { CachedImage } from '../../../widget/pictures/cached_image'
import styles from './stand_in_card.module.css'
import { standInRows, type UserCenterPageState } from './user_center_page_state'

const Title = () => (
  <span class={styles.title}>
    <CustomIcon
      iconType={IconType.Robot}
      iconWidth={24}
      iconColor="#000"
      color2="#fff"
      color3="#000"
      strokeWidth={2}
    />
    <span>我的AI分身</span>
    <Glyph name="chevronRight" size={24} color="var(--text-faint)" />
  </span>
)

type StandInCardProps = Pick<UserCenterPageState, 'hasStandIn' | 'standIn' | 'isPlaced'>

/** The user's AI stand-in in short, or the way to make one. */
export const StandInCard = ({ hasStandIn, standIn, isPlaced }: StandInCardProps) =>
  hasStandIn !== false ? (
    <button
      class={styles.card}
      data-placed={isPlaced}
      onClick={() => void (hasStandIn ? appNavigator.push('/user_ai_stand_in') : createStandIn())}
    >
      <Title />
      {standIn?.selectedImageLarge && <Summary standIn={standIn} />}
    </button>
  ) : (
    <section class={styles.card}>
      <Title />
      <div class={styles.prompt}>
        <img src="/images/ic_ai_standin_header.png" width={60} height={60} alt="" />
        你还没有创建AI分身呢
        <RippleButton width={90} height={30} buttonText="开始创建" onTap={() => void createStandIn()} />
      </div>
    </section>
  )

const Summary = ({ standIn }: { standIn: AIStandInSetting }) => (
  <span class={styles.summary}>
    <span class={styles.portrait}>
      <CachedImage url={standIn.selectedImageLarge} width={76.5} height={136} />
    </span>
    <span class={styles.rows}>
      {standInRows(standIn).map(([label, value]) => (
        <span key={label}>
          <span>{label}</span>
          {value}
        </span>
      ))}
    </span>
  </span>
)
