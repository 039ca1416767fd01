import { expect, test } from 'vitest'
import { AppTextStyles, TextAlign } from './custom_text_style'
import { RenderElementType } from './enum/editor'
import { readRaster } from './raster'
import { RenderElement } from './render_element'
import { layOutText } from './text_layout'

const style = AppTextStyles.whiteBlack.copyWith({ fontSize: 30 })
const { singleLineTextSize, fitFontSize } = RenderElement
const lines = (text: string, width: number) => layOutText(text, style, width).map(run => run.text)

test('a text looks the same after its way to the phone and back', async () => {
  const text = '你好 zelmar'
  const sent = RenderElement.of({ text, textStyle: style, size: singleLineTextSize(text, style) })
  await sent.generateData()
  const back = RenderElement.fromJson(sent.toJson())
  await back.generateData()
  expect(back.textStyle!.fontFamily).toBe('PingFangBold')
  expect(back.data).not.toBe(sent.data)
  expect(back.data!.join()).toBe(sent.data!.join())
  expect(back.data).toContain(255)
})

test('an element without a style has no raster, and comes back with a black one', async () => {
  const element = RenderElement.of({ byteArray: new Uint8Array(1) })
  await expect(element.generateData()).rejects.toThrow()
  expect(element.toJson()).toMatchObject({ textStyle: {}, position: { x: 0, y: 0 }, data: null })
  expect(RenderElement.fromJson(element.toJson())).toMatchObject({
    textStyle: { backgroundColor: 0xff000000, fontSize: 20, fontWeight: 0 },
    byteArray: undefined,
  })
})

test('a half-transparent picture travels premultiplied and keeps its colour', async () => {
  const context = new OffscreenCanvas(4, 4).getContext('2d')!
  context.fillStyle = '#ff000080'
  context.fillRect(0, 0, 4, 4)
  const byteArray = new Uint8Array(await (await context.canvas.convertToBlob()).arrayBuffer())
  const size = { width: 10.3, height: 5 }
  const picture = RenderElement.of({ type: RenderElementType.Image, byteArray, size })
  await picture.generateData()
  expect([...picture.data!.subarray(0, 4)]).toEqual([128, 0, 0, 128])
  expect([...readRaster(picture.data!, size)!.data.subarray(0, 4)]).toEqual([255, 0, 0, 128])
  expect(readRaster(byteArray, size)).toBeUndefined()
})

test('lines end between words and characters, never before punctuation or within an emoji', () => {
  const widthOf = (text: string) => singleLineTextSize(text, style).width
  expect(lines('good morning', widthOf('good morning'))).toEqual(['good morning'])
  expect(lines('good morning', widthOf('good morn'))).toEqual(['good', 'morning'])
  expect(lines('早上好，朋友', widthOf('早上好'))).toEqual(['早上', '好，朋', '友'])
  expect(lines('a👨‍👩‍👧b', 0)).toEqual(['a', '👨‍👩‍👧', 'b'])
  const [right] = layOutText('好', style.copyWith({ textAlign: TextAlign.right }), widthOf('好') + 50)
  expect(right!.x).toBeCloseTo(60)
})

test.each([
  [200, 52],
  [120, 300],
  [340, 130],
])('the fitted size is the last whose lines are lower than a box of %i by %i', (width, height) => {
  const text = '今天的天气真不错，适合出去 walking 走走'
  const heightAt = (fontSize: number) =>
    Math.trunc(layOutText(text, style.copyWith({ fontSize }), width).length * 1.2 * fontSize) + 16
  const size = fitFontSize(text, style, width, height)
  expect(heightAt(size)).toBeLessThan(height)
  expect(heightAt(size + 1)).toBeGreaterThanOrEqual(height)
  expect(fitFontSize(text, style, 15, 15)).toBe(0)
})
