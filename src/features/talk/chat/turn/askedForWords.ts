import { isAskedByPage } from "@/features/mind/insights/askedByPages";
import { isSuggested } from "@/features/mind/velmo/content/offlineReplies";

/** What Velmo offers to ask, and what a page has her explain: no tool is meant, whatever the ears take it for. */
export const isAskedForWords = (text: string): boolean => isSuggested(text) || isAskedByPage(text);
