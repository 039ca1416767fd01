import { page } from '../../../navigation/page_state'
import { EditorFrame, FieldCard } from '../../../widget/editor/editor'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import { IconSecretPainter } from '../../../widget/icons/people_painters'
import { Picker } from '../../../widget/picker'
import { SubTextAction } from '../../../widget/setting_rows'
import styles from './field_pages.module.css'
import {
  EditBirthdayPageState,
  EditDescriptionPageState,
  EditGenderPageState,
  EditLocationPageState,
  EditNamePageState,
  EditUIDPageState,
  genderLabels,
} from './field_states'

export const EditNamePage = page(EditNamePageState, ({ state }) => (
  <EditorFrame state={state} title="用户名">
    <FieldCard state={state} label="用户名" limit={15} />
  </EditorFrame>
))

export const EditDescriptionPage = page(EditDescriptionPageState, ({ state }) => (
  <EditorFrame state={state} title="简介">
    <FieldCard state={state} label="简介" limit={100} maxLines={5} />
  </EditorFrame>
))

export const EditUIDPage = page(EditUIDPageState, ({ state }) => (
  <EditorFrame state={state} title="zelmar号">
    <FieldCard state={state} label="zelmar号" limit={15} autocapitalize="off" dropsBlanks />
    <p class={styles.tip}>
      <Glyph name="lightBulb" size={20} />
      zelmar号由数字、字母、下划线组成，长度不小于6位数，每年只可修改1次
    </p>
  </EditorFrame>
))

const genderIcons = [IconType.Male, IconType.Female, IconSecretPainter]

export const EditGenderPage = page(EditGenderPageState, ({ state }) => (
  <EditorFrame state={state} title="性别">
    <div class={styles.genders} role="radiogroup" aria-label="性别">
      {genderLabels.map((label, index) => (
        <button
          key={label}
          role="radio"
          aria-checked={state.gender === index + 1}
          onClick={() => (state.gender = index + 1)}
        >
          <span>
            <CustomIcon
              iconType={genderIcons[index]!}
              iconWidth={26}
              iconColor="currentColor"
              strokeWidth={2}
            />
          </span>
          {label}
          <Glyph name="done" size={24} />
        </button>
      ))}
    </div>
  </EditorFrame>
))

interface WheelProps<Value> {
  label: string
  values: Value[]
  value: Value
  onChange: (value: Value) => void
}

const Wheel = <Value extends string | number>({ label, values, value, onChange }: WheelProps<Value>) => (
  <Picker
    label={label}
    items={values}
    index={Math.max(0, values.indexOf(value))}
    onChange={index => onChange(values[index]!)}
  />
)

export const EditBirthdayPage = page(EditBirthdayPageState, ({ state }) => {
  const { year, month, day } = state.date
  return (
    <EditorFrame state={state} title="生日">
      <SubTextAction label="生日" value={`${year}.${month}.${day}`} />
      <div class={styles.wheels}>
        <Wheel label="年" values={state.years} value={year} onChange={year => state.select({ year })} />
        <Wheel label="月" values={state.months} value={month} onChange={month => state.select({ month })} />
        <Wheel label="日" values={state.days} value={day} onChange={day => state.select({ day })} />
      </div>
    </EditorFrame>
  )
})

export const EditLocationPage = page(EditLocationPageState, ({ state }) => (
  <EditorFrame state={state} title="位置">
    {/* The first blank is one that doesn't collapse. */}
    <SubTextAction
      label="位置"
      value={state.district ? `${state.area}\u00a0 ${state.district}` : state.area}
    />
    {state.table.size > 0 && (
      <div class={styles.wheels}>
        <Wheel
          label="省份"
          values={[...state.table.keys()]}
          value={state.area}
          onChange={area => state.selectArea(area)}
        />
        <Wheel
          label="地区"
          values={state.districts}
          value={state.district}
          onChange={district => state.selectDistrict(district)}
        />
      </div>
    )}
  </EditorFrame>
))
