import { latin } from './photo_place'
import { changeContents, partsOf } from './video_parts'

// A phone's video tells where it was taken, too: beside its pictures. The place is blanked where it stands.

/** Those that consist of others, and those that hold a place and nothing else. */
const holders = ['moov', 'trak', 'udta']
const places = ['\xa9xyz', 'loci']
const unused = new TextEncoder().encode('free')
/** As some phones note it among other texts: "+39.9075+116.3972+044.000/". */
const placeInTexts = /[+-]\d{2,6}(?:\.\d+)?[+-]\d{3,7}(?:\.\d+)?(?:[+-][\d.]+)?/g

function blankPlaces(bytes: Uint8Array) {
  for (const { name, at, content } of partsOf(bytes)) {
    if (holders.includes(name)) blankPlaces(content)
    if (places.includes(name)) {
      bytes.set(unused, at + 4)
      content.fill(0)
    }
    if (name === 'meta')
      for (const { 0: place, index } of latin(content).matchAll(placeInTexts))
        content.fill(' '.charCodeAt(0), index, index + place.length)
  }
}

export const videoWithoutPlace = (file: Blob) => changeContents(file, blankPlaces)
