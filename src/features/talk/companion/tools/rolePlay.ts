import { roleData, type SleepRole } from "@/features/mind/velmo/content/roleData";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";

/** Undefined for a role that the user made up. */
export const findRole = (id: string): SleepRole | undefined => (Object.hasOwn(roleData, id) ? roleData[id] : undefined);

/** What a card keeps of the play that runs on it; the last scene has no way on. */
export function atScene(role: SleepRole, scene: number): Pick<ChatMessage, "rolePlay" | "footerActions"> {
  const isLast = scene + 1 >= role.scenes.length;
  return { rolePlay: { role: role.id, scene }, footerActions: isLast ? undefined : "下一幕" };
}

export function nextScene({ rolePlay }: ChatMessage): Partial<ChatMessage> | undefined {
  const role = rolePlay && findRole(rolePlay.role);
  if (!role) return undefined;
  const scene = rolePlay.scene + 1;
  const output = role.scenes[scene];
  return output === undefined ? undefined : { output, ...atScene(role, scene) };
}
