const names =
  '吃瓜 哈哈 抠鼻 棒棒哒 偷笑 鼓掌 我看看 嘿哈 吐了 亲亲 不舒服 捂脸 笑哭了 流汗 喝可乐 喝奶茶 大哭 机智 吃惊 哭泣 佩服 ' +
  '啾啾 哇啊 抽泣 嘻嘻 嘤嘤 白眼 口罩 晕呼呼 大笑 调皮 飞吻 苦涩 自信 打瞌睡 裂开 流口水 流泪 微笑 再见 眨眼 狗头 ' +
  '猫头 太阳 月亮 爱心 心碎 爆竹 礼花 玫瑰 烟花 抱拳 握手 厉害 比心 不不不 太棒了 不行 过来呀 没问题 拳头 耶耶耶 我爱你'

const emojiFolder = 'images/emotion'

/** The small pictures that a text holds as their names in brackets. */
export const EmojiUtil = {
  emojiFolder,
  /** "[哈哈]" to its picture, in the order in which they are offered. */
  emojiMap: new Map(names.split(' ').map(name => [`[${name}]`, `${emojiFolder}/${name}.png`])),
}

const anyEmoji = new RegExp(`(\\[(?:${names.replaceAll(' ', '|')})\\])`)

/** Cuts a text so that each emoji is a piece of its own; the pieces at odd places are the emoji. */
export const getEmojiStrs = (text: string): string[] => text.split(anyEmoji)
