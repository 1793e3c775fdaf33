/*
 * Erases a user's social data in two passes: first what he owns, with everything that hangs on it,
 * then the marks he left on things of others. Records whose key begins with a known id go by
 * prefix; the rest are found by walking the whole kind and testing key or value.
 */
import type { Store } from "../store";
import { allBottles } from "./bottles";
import { allPosts } from "./posts";
import { forgetMember } from "./squads";

/** All that a user has shown to others, and what he did with theirs. */
export function removeSocialData(store: Store, user: string): void {
  forgetMember(store, user);
  for (const kind of ["follow", "tip"]) store.removeAll(kind, `${user}:`);
  const removeWhere = <T>(kind: string, isHis: (value: T, key: string) => boolean) => {
    for (const { key, value } of store.list<T>(kind)) if (isHis(value, key)) store.remove(kind, key);
  };
  const posts = allPosts(store).filter(({ userId }) => userId === user);
  const bottles = allBottles(store).filter(({ senderId }) => senderId === user);
  for (const { id } of posts) {
    for (const kind of ["like", "comment", "report"]) store.removeAll(kind, `${id}:`);
    store.remove("post", id);
  }
  for (const { id } of bottles) {
    store.removeAll("bottleReply", `${id}:`);
    store.remove("bottle", id);
  }
  // These keys end with the one who acted. The colon keeps user "a1" from matching a key that ends
  // in "ba1". Follows that begin with him went above; here go those that point at him.
  for (const kind of ["like", "report", "follow"]) removeWhere(kind, (_, key) => key.endsWith(`:${user}`));
  for (const kind of ["comment", "bottleReply"]) removeWhere<{ userId: string }>(kind, (one) => one.userId === user);
  // The list is read anew because his own bottles are gone by now, and writing from an older list
  // would bring them back. Bottles of others stay and lose only his id; comparing lengths spares
  // those he never picked a write.
  for (const bottle of allBottles(store)) {
    const pickedBy = bottle.pickedBy.filter((id) => id !== user);
    if (pickedBy.length < bottle.pickedBy.length) store.set("bottle", bottle.id, { ...bottle, pickedBy });
  }
  removeWhere<{ owner: string }>("picture", ({ owner }) => owner === user);
}
