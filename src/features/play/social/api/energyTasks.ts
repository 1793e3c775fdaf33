import { apiCompleteTask } from "@/features/user/energy/energyClient";

type SocialTask = "send_bottle" | "pick_bottle" | "reply_bottle" | "post_feed" | "like_feed";

/** Tells the server what the user did, which it pays a few times a day; nobody waits for that. */
export const taskDone = (task: SocialTask): void => void apiCompleteTask(task).catch(() => undefined);
