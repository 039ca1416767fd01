/** The conditions that a person can show, each with its colour 0xAARRGGBB, in the order in which they are offered. */
const statusColors = new Map([
  ['开心', 0xfffdc7c7],
  ['emo', 0xffd5e3f8],
  ['摸鱼', 0xffccedff],
  ['宅家', 0xffffb785],
  ['度假', 0xffffecb8],
  ['出差', 0xfffff4c8],
  ['喝奶茶', 0xffffe59c],
  ['喝茶', 0xffe7ffbc],
  ['喝可乐', 0xffff9c85],
  ['拯救世界', 0xffaaccff],
  ['听音乐', 0xfffab9ff],
  ['思考人生', 0xffd5c5ff],
  ['游戏', 0xffc0dfff],
  ['沉迷学习', 0xffd6fffc],
  ['搬砖', 0xffffdfc0],
  ['驾驶中', 0xffff9dbd],
  ['休息中', 0xffa8cdff],
])
const unknownColor = 0xffd7f864

const statusFolder = 'images/status'
const pictures = (ending: string) =>
  new Map([...statusColors.keys()].map(name => [`[${name}]`, `${statusFolder}/${name}${ending}.png`]))

/** A condition is kept as its name in square brackets. */
export const StatusUtil = {
  statusFolder,
  statusColors,
  statusImages: pictures(''),
  scaleStatusImages: pictures('_s'),

  getName: (token: string): string => (token.length < 3 ? '' : token.slice(1, -1)),
  getStatusImage: (token: string): string => StatusUtil.statusImages.get(token) ?? '',
  getScaleStatusImage: (token: string): string => StatusUtil.scaleStatusImages.get(token) ?? '',
  getColor: (text: string): number =>
    statusColors.get(text.length > 2 ? text.slice(1, -1) : text) ?? unknownColor,
}
