/*
 * Checks which addresses are joined to the server's and which stay as they are, and how emoji and
 * picture are told apart.
 */
import { expect, it } from "vitest";
import { resolveMediaAddress, splitAvatarFields } from "./mediaAddress";

it.each([
  [undefined, undefined],
  ["  ", undefined],
  ["//cdn/a.png", "https://cdn/a.png"],
  ["http://cdn/a.png", "https://cdn/a.png"],
  ["/uploads/a.png", "https://api/uploads/a.png"],
  [" uploads/a.png ", "https://api/uploads/a.png"],
  ["file:///a.png", "file:///a.png"],
  ["a.png", "a.png"],
])("loads %s as %s", (address, expected) => {
  expect(resolveMediaAddress(address, "https://api")).toBe(expected);
});

it("finds a picture in the emoji's field", () => {
  expect(splitAvatarFields("https://cdn/a.png", null)).toEqual({ avatar: "🌙", avatarUri: "https://cdn/a.png" });
  // The path stays relative here: only `resolveMediaAddress` joins it to a server.
  expect(splitAvatarFields("🐱", "uploads/a.png")).toEqual({ avatar: "🐱", avatarUri: "uploads/a.png" });
});
