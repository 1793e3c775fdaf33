/*
 * Lets components follow the inbox; two lists count as the same only if they hold the identical
 * item objects in order.
 */
import { useStored } from "@/core/useStored";
import { getInboxItems, hasUnreadInbox, type InboxItem, inbox } from "./inbox";

const isSameList = (a: readonly InboxItem[], b: readonly InboxItem[]) =>
  a.length === b.length && a.every((item, index) => item === b[index]);

export const useInboxItems = (): readonly InboxItem[] => useStored(inbox, getInboxItems, isSameList);
export const useInboxUnread = (): boolean => useStored(inbox, hasUnreadInbox);
