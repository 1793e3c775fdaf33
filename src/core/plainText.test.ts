import { expect, it } from "vitest";
import { endsOf } from "./plainText";

it.each([
  ["哈哈你还挺会逗。给我讲个故事吧", ["给我讲个故事吧"]],
  ["他昨天还跟我说，给我讲个故事", []],
  ["比如，打开商城", []],
])("what follows may be meant by itself, or be another's words or an example: %s", (text, ends) => {
  expect(endsOf(text)).toEqual(ends);
});
