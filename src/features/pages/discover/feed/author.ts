/*
 * Puts the author into the feed before opening the page about them.
 */
import type { DiscoverPost } from "@/features/play/social/posts/types";
import { openPage } from "@/ui/pages";
import { changeFeed } from "./feedState";

export function showAuthor(author: DiscoverPost): void {
  changeFeed({ author });
  openPage("postAuthor");
}
