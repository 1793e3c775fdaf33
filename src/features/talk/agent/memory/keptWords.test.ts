import { expect, it } from "vitest";
import { asksToKeepThat, readKeptFact } from "./keptWords";

it.each([
  ["以后都叫我老周吧", "以后都叫我老周"],
  ["我有高血压帮我记一下", "我有高血压"],
  ["你记到起我晚上不喝茶", "我晚上不喝茶"],
  ["我耳背 记着 说话短些", "我耳背，说话短些"],
  ["跟妳說 我禮拜三都要早起做便當，先記著", "我禮拜三都要早起做便當"],
  ["我生日腊月初八 你可得给我记着 家里没一个人记得", "我生日腊月初八，家里没一个人记得"],
  ["我对花生过敏 你给记着点", "我对花生过敏"],
  ["备忘一下：周五体检", "周五体检"],
  ["有个事你得记着 我十一点必须睡", "我十一点必须睡"],
  ["我婆婆姓孙 记一下别搞错", "我婆婆姓孙"],
  ["Velmo，帮我记一下", ""],
  ["早上量的血压148/95，记一笔，下周复诊医生要问", "早上量的血压148/95，下周复诊医生要问"],
  ["我把证件夹在《唐诗》里头了，你可给我记牢靠的", "我把证件夹在《唐诗》里头了"],
  ["《活着》看到八十页，你拿笔记一下", "《活着》看到八十页"],
  ["我家狗叫哈哈，记到起", "我家狗叫哈哈"],
  ["还想让你帮我记住明天交水费", "明天交水费"],
  ["不对 我是让你记我老伴儿的名字 秀兰", "我老伴儿的名字 秀兰"],
  ["再记一条 她对虾过敏", "她对虾过敏"],
  ["帮我记低聽日要還本書俾阿May", "聽日要還本書俾阿May"],
  ["算了明天给她打个电话 你帮我记一下", "明天给她打个电话"],
  ["记一下哈 周五下午三点拔智齿 别忘了", "周五下午三点拔智齿"],
  ["你帮我记一下：8:30 开会，带电脑", "8:30 开会，带电脑"],
])("keeps of %s: %s", (message, fact) => {
  expect(readKeptFact(message)).toBe(fact);
});

it.each([
  ["记下来", true],
  ["记上记上", true],
  ["你给我记着点儿 我这脑子不行了", true],
  ["这个梦帮我记下来 别明儿又忘了", false],
  ["帮我记个事", false],
  ["帮我记个事 明天去医院", false],
  ["记住了", false],
])("takes %j for a wish to keep what was told before: %s", (message, isThat) => {
  expect(asksToKeepThat(message)).toBe(isThat);
});

it("reads the longest message at once", () => {
  const began = performance.now();
  readKeptFact(`${"记得好下来".repeat(80)}x`);
  expect(performance.now() - began).toBeLessThan(500);
});
