/*
 * Gathers avatars from the settings, the default profile and the invented classmates, squad
 * members and strangers, and expects `drawingOf` to know each emoji among them.
 */
import { isPicture, STRANGERS } from "@server/social/people";
import { expect, it } from "vitest";
import { AVATAR_EMOJIS } from "@/features/pages/settings/profileForm";
import { localClassmateRoster } from "@/features/play/garden/rules/help";
import { CLASSMATE_POOL } from "@/features/play/nightSchool/lessons/classmates";
import { pickMembers } from "@/features/play/social/squad/localSquad";
import { defaultProfile } from "@/features/user/profile/profileStore";
import { drawingOf } from "@/ui/DrawnEmoji";

it("has a drawing of every avatar that the app or its server gives to anybody", () => {
  // The members depend on the week's key, so twenty of them are sampled, W0 to W19.
  const weeks = Array.from({ length: 20 }, (_, week) => pickMembers("早醒型", `2026-W${week}`));
  const people = [defaultProfile, ...localClassmateRoster(), ...CLASSMATE_POOL, ...weeks.flat()];
  const given = [...people, ...Object.values(STRANGERS)].map(({ avatar }) => avatar);
  // Pictures need no drawing. The set keeps a repeated emoji from being reported twice.
  const emojis = new Set([...AVATAR_EMOJIS, ...given.filter((avatar) => !isPicture(avatar))]);
  expect([...emojis].filter((emoji) => !drawingOf(emoji))).toEqual([]);
});
