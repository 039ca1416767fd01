import { render } from 'preact'
import { afterEach, expect, test, vi } from 'vitest'
import { CustomIcon } from './custom_icon'
import { CustomIconButton } from './custom_icon_button'
import { followPresses } from '../shell/press_feedback'
import { IconType } from './icon_type'

const ink = { iconColor: 'rgb(1, 0, 0)', color2: 'rgb(2, 0, 0)', color3: 'rgb(3, 0, 0)', strokeWidth: 2 }
function show(element: preact.JSX.Element) {
  render(element, document.body)
  return document.body
}

/** What `look` finds in the drawing of each icon. */
function lookAtAll<Found>(look: (svg: SVGSVGElement) => Found) {
  return Object.fromEntries(
    Object.entries(IconType).map(([name, iconType]) => {
      const drawn = show(<CustomIcon key={name} iconType={iconType} iconWidth={24} {...ink} />)
      return [name, look(drawn.querySelector('svg')!)]
    }),
  )
}

afterEach(() => render(null, document.body))

test('every icon draws something near its square', () => {
  const wellDrawn = lookAtAll(svg => {
    const { x, y, width, height } = svg.getBBox()
    const isNear = x > -0.5 && y > -1 && x + width < 1.5 && y + height < 2
    return isNear && Math.max(width, height) > 0.3 && !/NaN|Infinity|undefined/.test(svg.outerHTML)
  })
  expect(Object.keys(wellDrawn)).toHaveLength(98)
  expect(Object.keys(wellDrawn).filter(name => !wellDrawn[name])).toEqual([])
})

test('every icon uses the colours that are meant for it, and no other', () => {
  // 1 is the icon colour, 2 and 3 are the further ones. Whatever isn't listed is drawn in the icon colour alone.
  const others = {
    '': 'Selected Unselected',
    '12': 'Person Cloud ArrowFold Media VolumeOn VolumeOff Edit Image Video Heart Star',
    '13': 'AddFill',
    '23': 'Camera Time Emotion Status Chat WLog Friend Me Label People GroupNoti RobotIcon',
    '123': 'AddPerson Robot',
  }
  const wanted = lookAtAll(() => '1')
  for (const [colors, names] of Object.entries(others)) {
    for (const name of names.split(' ')) wanted[name] = colors
  }
  const painted = lookAtAll(svg => {
    const visible = [...svg.querySelectorAll('path')].filter(path => !path.closest('mask'))
    const colors = visible.map(path => getComputedStyle(path)).flatMap(({ fill, stroke }) => [fill, stroke])
    const ours = [ink.iconColor, ink.color2, ink.color3]
    return ours.flatMap((color, i) => (colors.some(each => solid(each) === color) ? [i + 1] : [])).join('')
  })
  expect(painted).toEqual(wanted)
})

/** A faded colour is computed in fractions: this is the same one, opaque, in steps of 255. */
const solid = (color: string) =>
  color.replace(/^color\(srgb ([\d.]+) 0 0.*/, (_, red) => `rgb(${Math.round(red * 255)}, 0, 0)`)

test('each of two equal icons is cut by a mask of its own, so one may be hidden without the other', () => {
  const body = show(
    <>
      <CustomIcon iconType={IconType.SwitchCamera} iconWidth={24} {...ink} />
      <CustomIcon iconType={IconType.SwitchCamera} iconWidth={24} {...ink} />
    </>,
  )
  const masks = [...body.querySelectorAll('mask')].map(mask => `url(#${mask.id})`)
  expect(new Set(masks).size).toBe(2)
  expect([...body.querySelectorAll('g')].map(layer => layer.getAttribute('mask'))).toEqual(masks)
})

test('a button has a name, shows at once that it is pressed, and without an action does nothing', () => {
  followPresses()
  const onPressed = vi.fn<() => void>()
  const button = {
    iconType: IconType.ArrowBack,
    size: 50,
    label: '返回',
    overlayColor: 'rgb(9, 9, 9)',
    ...ink,
  }
  const body = show(
    <>
      <CustomIconButton {...button} onPressed={onPressed} />
      <CustomIconButton {...button} />
    </>,
  )
  const [on, off] = body.querySelectorAll('button')
  const grounds = [on!, off!].map(each => {
    expect([each.ariaLabel, each.offsetWidth, each.offsetHeight]).toEqual(['返回', 50, 50])
    expect(each.querySelector('svg')!.clientWidth).toBe(20)
    const ground = ['pointerdown', 'pointerup'].map(type => {
      each.dispatchEvent(new PointerEvent(type, { bubbles: true }))
      return getComputedStyle(each).backgroundColor
    })
    each.click()
    return ground
  })
  expect(grounds).toEqual([
    ['rgb(9, 9, 9)', 'rgba(0, 0, 0, 0)'],
    ['rgba(0, 0, 0, 0)', 'rgba(0, 0, 0, 0)'],
  ])
  expect(onPressed).toHaveBeenCalledTimes(1)
})
