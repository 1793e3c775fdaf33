/*
 * Checks that tellStoryWish declines a story that is asked for by name, and not a plain wish with
 * similar words.
 */
import { expect, it } from "vitest";
import { tellStoryWish } from "./storyWords";

it.each([
  ["给我讲西游记吧", true],
  ["给娃讲个三只小猪", true],
  ["给我讲点无聊的东西吧，听着睡", false],
  ["来一集上次那种胡说八道的故事", false],
  ["讲个故事 不要鬼的", false],
  ["早上听听戏，挺好。你给我讲个故事吧", false],
])("says that she hasn't got the story only to who names one: %s", (message, isNamed) => {
  expect(tellStoryWish(message, undefined)?.startsWith("这个我不会讲") ?? false).toBe(isNamed);
});
