/*
 * Joins the routes of the feed, bottles, circles and pictures into one table and adds three of its
 * own. These list a user's friends, serve a fixed page for shared posts, and let a caller make the
 * strangers act. The last goes through the same save functions as the other social code, so its
 * results show up in the ordinary lists.
 */
import { asNumber, asText } from "@/core/read";
import { userOf } from "../energy";
import { type Answer, type Call, refuse, route } from "../http";
import { allBottles, bottleRoutes, saveBottle, saveReply } from "./bottles";
import { feedRoutes, saveComment } from "./feed";
import { friendsOf, personOf, STRANGERS } from "./people";
import { pictureRoutes } from "./pictures";
import { allPosts, savePost } from "./posts";
import { setStrangersDeeds, squadRoutes } from "./squads";

function listFriends(call: Call): Answer {
  const [{ store }, user] = [call, userOf(call)];
  const friends = friendsOf(store, user).map((id) => ({ id, nickname: personOf(store, id).nickname, username: "" }));
  return { json: { friends } };
}

/**
 * The route sends this page as it is and reads nothing from the call, so each visitor gets the
 * same text.
 */
const SHARED_POST = `<!doctype html><html lang="zh-CN"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>CorvanVelmo</title>
<body style="font-family:sans-serif;background:#0c1020;color:#e8eaf2;text-align:center;padding:20vh 24px">
<h1 style="font-size:20px">来看看我的睡眠记录 🌙</h1><p>在 CorvanVelmo 里打开「发现」，就能看到朋友们的动态。</p></body></html>`;

/**
 * What strangers do, all or some of: {"post": "…"} writes one, {"bottle": "…"} throws one, {"reply": "…"} answers the newest
 * bottle of a user, {"comment": "…"} his newest post, {"deeds": 40} is what each has given to this week's circles, and
 * {"away": true} takes them off the stage.
 */
function steerStrangers({ store, body }: Call): Answer {
  const by = "stranger-2";
  const [post, bottle, reply, comment] = [body.post, body.bottle, body.reply, body.comment].map(asText);
  // Compared with undefined further down, so that 0 is a valid number of deeds and can reset the
  // strangers.
  const deeds = asNumber(body.deeds);
  // Only a real boolean is stored: false is written too, while a missing field leaves the present
  // state alone.
  if (typeof body.away === "boolean") store.set("strangers", "away", body.away);
  if (post) savePost(store, { userId: by, type: "milestone", content: { text: post, images: [] } });
  if (bottle) saveBottle(store, by, bottle, ["平静"]);
  if (deeds !== undefined) setStrangersDeeds(store, deeds);
  // Bottles are searched from the end of their list, posts from the start, because allPosts
  // already puts the newest first. Entries of strangers are passed over, so they never answer
  // themselves.
  const toBottle = allBottles(store).findLast(({ senderId }) => !STRANGERS[senderId]);
  const toPost = allPosts(store).find(({ userId }) => !STRANGERS[userId]);
  // Both targets are checked before either answer is saved, so one missing target holds back both.
  // What was stored above stays stored.
  if ((reply && !toBottle) || (comment && !toPost)) return refuse(404, "nothing_to_answer");
  if (reply && toBottle) saveReply(store, toBottle.id, by, reply);
  if (comment && toPost) saveComment(store, toPost.id, by, comment);
  return { json: { ok: true } };
}

export const socialRoutes = [
  ...feedRoutes,
  ...bottleRoutes,
  ...squadRoutes,
  ...pictureRoutes,
  route("GET", "/social/friends", "any", listFriends),
  route("GET", "/share/post", "none", () => ({ bytes: Buffer.from(SHARED_POST), type: "text/html; charset=utf-8" })),
  route("POST", "/_control/strangers", "none", steerStrangers),
];
