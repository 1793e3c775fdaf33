import { expect, it } from "vitest";
import { reword, TOLD_LATER } from "./rewordMemory";

it.each([
  ["我对青霉素过敏", "青霉素那条说错了，是头孢", "我对头孢过敏"],
  ["我鍾意食雲吞麵", "唔係雲吞麵，係牛腩麵", "我鍾意食牛腩麵"],
  ["我妈电话13812345678", "我妈换号了，现在是13900001111", "我妈电话13900001111"],
  ["下礼拜二做胃镜，十点以后不能吃", "改到礼拜四了", "下礼拜四做胃镜，十点以后不能吃"],
  ["我家老二属猪，七月生的", "不是七月，八月的", "我家老二属猪，八月生的"],
  ["我闺女班主任姓何，电话137", "哦不对，姓贺", "我闺女班主任姓贺，电话137"],
  ["老伴的药一天一次", "现在一天两次了", "老伴的药一天两次"],
  ["周四两点开会", "改到下周一三点了", "下周一三点开会"],
])("puts into %j what %j says", (text, change, changed) => {
  expect(reword(text, TOLD_LATER + change)).toBe(changed);
});

it.each([
  ["我车停在地下二层C区", "停到三层A区了"],
  ["周四下午两点开会", "改到上午十点了"],
  ["我对花生过敏", "不是我，是我妈"],
  ["八点和九点吃药", "改成十点了"],
  ["我每天吃氨氯地平", "换成缬沙坦了"],
])("adds to %j all of %j, which has no place there", (text, change) => {
  expect(reword(text, TOLD_LATER + change)).toBe(`${text}，${TOLD_LATER}${change}`);
});
