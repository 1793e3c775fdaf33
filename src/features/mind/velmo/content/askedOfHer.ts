// All of this reads simplified characters in lower case.

const LONGEST = 16;
const ORDER =
  /^(?:请|帮我|给我|替我|再|就)*(?:改成|换成|换一?个$|打开|关掉|关上|调[成到大小]|设[成置]|定时|播放|放[点个首]|查一?[下查]|搜|删[掉了]|接着[讲放]|继续[讲放]?$|[上下]一[个首]$|第[一二三四五\d]个$|(?:再)?来一?[遍段个首]|停(?:下|一下)?$|暂停)/;
/** Whether a short message is an order, which nobody has understood. */
export const ordersInVain = (words: string): boolean =>
  words.length <= LONGEST && ORDER.test(words) && !/[，,。\s]\S|了$/.test(words);

export const asksForTime = (words: string): boolean =>
  /^(?:现在|这会儿)?(?:都)?几点(?:钟)?了?[啊呀呢?？\s]*$/.test(words);
