/*
 * Plays paid and social deeds against a running server and reads from its store what was booked.
 * `CALLS` holds for each deed the request to disturb and the way to press it, `BOOKED` what must
 * stand in the books afterwards, and the deed's name joins the two. A case logs a user in with
 * `shopper`, disturbs the request through `server.faults` or a wrapped `fetch`, presses, and
 * compares `bookedFor` with the expected list. Server and date are set up anew before a test and
 * taken down after it.
 */
import { type RunningServer, startServer } from "@server/app";
import { saveBottle } from "@server/social/bottles";
import { CODE, type Disk, startApp } from "@tests/phones";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { ShopOrder } from "@/features/play/shop/types";
import type { DiscoverPost } from "@/features/play/social/posts/types";

// Only `wait` is replaced, and returns at once; the rest of the module stays real, so pauses taken
// through it cost no time.
vi.mock("@/core/async", async (load) => ({ ...(await load<object>()), wait: async () => {} }));
vi.mock("@/platform/imagePicker", () => ({}));

const ANNA = "13800138000";
const BEN = "13900139000";
const ADDRESS = { receiverName: "小安", phone: ANNA, region: "上海市", detail: "安福路 1 号" };

let server: RunningServer;
let strangersBottle = "";
beforeEach(async () => {
  for (const level of ["warn", "log", "info"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  // Only `Date` stands still. Real timers go on, so requests to the server can still finish.
  vi.useFakeTimers({ now: new Date("2026-03-02T21:30:00+08:00"), toFake: ["Date"] });
  server = await startServer({ fixedCode: CODE });
  // Put straight into the server's store, so that the echo has a stranger's bottle to answer.
  strangersBottle = saveBottle(server.store, "stranger-1", "雨", []).id;
});
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  await server.close();
});

/**
 * Starts an app, on the disk that another one left if there is one. The disk is cloned, so what
 * the new app writes doesn't reach the old one's. The modules are imported only once `startApp` is
 * through, and their exports are laid into one flat object, where a later name would cover an
 * equal earlier one.
 */
async function start(left?: { disk: Disk }) {
  const app = await startApp(server, structuredClone(left?.disk));
  const [pay, shop, tasks, energy, client, rewards, wake, experts, discover] = await Promise.all([
    import("@/features/play/shop/pay"),
    import("@/features/play/shop/shopClient"),
    import("@/features/play/tasks"),
    import("@/features/user/energy/energyAccount"),
    import("@/features/user/energy/energyClient"),
    import("@/features/user/energy/taskRewards"),
    import("@/features/mind/velmo/persona/forcedWake"),
    import("@/features/pages/experts/expertsApi"),
    openDiscover(),
  ]);
  await tasks.hydrateTaskEngine();
  return { ...app, ...pay, ...shop, ...tasks, ...energy, ...client, ...rewards, ...wake, ...experts, ...discover };
}

async function openDiscover() {
  const [feed, { getFeed }, posts, drafts, comments, tips, likes, follow, bottles] = await Promise.all([
    import("@/features/pages/discover/feed/loadFeed"),
    import("@/features/pages/discover/feed/feedState"),
    import("@/features/pages/discover/feed/publish/publishPost"),
    import("@/features/pages/discover/feed/publish/drafts"),
    import("@/features/pages/discover/feed/comments"),
    import("@/features/pages/discover/feed/tips"),
    import("@/features/pages/discover/feed/likes"),
    import("@/features/pages/discover/feed/follow"),
    import("@/features/play/social/api/bottleApi"),
  ]);
  await drafts.drafts.load();
  return {
    ...{ ...posts, ...drafts, ...comments, ...tips, ...likes, ...follow, ...bottles },
    /** Does something with a stranger's post, as it stands before the user. */
    async withPost(deed: (post: DiscoverPost) => unknown) {
      // A feed that is already there is not loaded again, so a second press meets the post as the
      // first one left it in this app.
      if (!getFeed().posts.length) await feed.loadFeed();
      const post = getFeed().posts.find(({ authorId }) => authorId === "stranger-3");
      if (post) await deed(post);
    },
  };
}
type App = Awaited<ReturnType<typeof start>>;

/**
 * Costs 680 energy, or 68 yuan by Alipay.
 */
const order = {
  lines: [{ productId: "silk_mask", quantity: 1 }],
  fromCart: false,
  address: ADDRESS,
  totals: { totalEnergy: 680, totalRmb: 68 },
};

/**
 * The first entry is a pattern for `server.faults`, with `.*` where the path holds an id. The like
 * and the follow are toggles: a press that finds them already set does nothing, as a second toggle
 * would take back the first.
 */
const CALLS: Readonly<Record<string, [call: string, press: (app: App) => Promise<unknown>]>> = {
  "a purchase": ["POST /shop/purchase", (app) => app.pay({ ...order, method: "energy" })],
  "an order for Alipay": ["POST /shop/alipay/create", (app) => app.pay({ ...order, method: "alipay" })],
  "a task's reward": ["POST /energy/tasks/dream_record/complete", (app) => app.claimTask("dream_record")],
  "a letter's reward": [
    "POST /energy/claim",
    (app) => app.earnEnergy(3, "来信", { claimType: "standin_reveal", sourceId: "letter_1" }),
  ],
  "the day's check-in": ["POST /energy/check-in", (app) => app.checkIn()],
  "a waking of Velmo": ["POST /energy/spend", (app) => app.tryForceWake()],
  "a question to an expert": [
    "POST /experts/consultations",
    (app) =>
      app.createExpertConsultation({
        expertId: "lin-yue",
        question: "最近三周入睡越来越慢，怎么办",
        preferredTime: "anytime",
        privacyConsent: true,
      }),
  ],
  "a post": [
    "POST /social/feed",
    async (app) => {
      // The text goes into the draft first, because `publishPost` is given none. A second press
      // writes the same text again.
      app.changeDraft({ publishText: "今晚早点睡" });
      await app.publishPost();
    },
  ],
  "a comment": ["POST /social/feed/.*", (app) => app.withPost(({ id }) => app.submitComment(id, "晚安"))],
  "a tip": ["POST /social/feed/.*", (app) => app.withPost(({ id }) => app.confirmTip(id, 10))],
  "a like": ["POST /social/feed/.*", (app) => app.withPost(({ id, liked }) => liked || app.toggleLike(id))],
  "a follow": ["POST /social/feed/.*", (app) => app.withPost(({ id, followed }) => followed || app.toggleFollow(id))],
  "a dream for strangers": ["POST /social/bottles", (app) => app.sendBottle("海很远\n灯还亮着", "平静")],
  "an echo": ["POST /social/bottles/.*", (app) => app.replyToBottle(strangersBottle, "我也听见了")],
};

/** What the server pays for a deed in the community comes when it comes. */
const NOT_COUNTED = ["开始", "完成任务：社区互动"];
const SHOWN = ["post", "comment", "like", "follow", "bottle", "bottleReply"];

/** All that was booked for a user: his ledger, his orders, his questions, his streak, and what others see of him. */
function bookedFor(phone: string): string[] {
  // The store's keys go by the user's id, so the phone number is turned into it first.
  const id = server.store.list<{ phone?: string }>("user").find(({ value }) => value.phone === phone)?.key ?? "";
  const entries = server.store.get<{ description: string; amount: number }[]>("ledger", id) ?? [];
  const orders = (server.store.get<ShopOrder[]>("orders", id) ?? []).filter(({ status }) => status !== "cancelled");
  const streak = server.store.get<{ streakDays: number }>("energy", id)?.streakDays;
  // Kinds of records have different keys. One counts as his if his id begins the key, ends it, or
  // stands somewhere in the value.
  const isHis = ({ key, value }: { key: string; value: unknown }) =>
    key.startsWith(`${id}:`) || key.endsWith(`:${id}`) || JSON.stringify(value).includes(id);
  // Each record gives one entry, so something booked twice shows up twice. Sorting makes the order
  // of booking irrelevant.
  return [
    ...SHOWN.flatMap((kind) =>
      server.store
        .list(kind)
        .filter(isHis)
        .map(() => kind),
    ),
    ...entries.filter(({ description }) => !NOT_COUNTED.includes(description)).map(({ description }) => description),
    ...orders.map(({ status, productName }) => `${productName} ${status}`),
    ...server.store.list("expertRequest", `user:${id}:`).map(() => "question"),
    ...(streak ? [`streak ${streak}`] : []),
  ].sort();
}

/** A user with energy for two masks, and a dream whose record is to be rewarded, as two a day are. */
async function shopper(phone = ANNA): Promise<App> {
  const app = await start();
  await app.logIn(phone);
  await app.fetchShopProducts();
  // Two masks cost 2 × 680 = 1360, which leaves 40. A purchase booked twice by mistake is
  // therefore not hidden by a lack of energy.
  await app.earnEnergy(1400, "开始", { claimType: "achievement", sourceId: "companion" });
  await app.submitTaskEvidence("dream_record", { type: "dream_saved", entryId: "dream_1" });
  return app;
}

/**
 * The lists must be in the order that `sort` gives, as `toEqual` compares place by place. A
 * purchase with energy leaves a ledger entry and an order, one through Alipay the order alone.
 */
const BOOKED: Readonly<Record<string, string[]>> = {
  "a purchase": ["商城兑换", "真丝遮光眼罩 completed"],
  "an order for Alipay": ["真丝遮光眼罩 completed"],
  "a task's reward": ["完成任务：记录梦境"],
  "a letter's reward": ["来信"],
  "the day's check-in": ["streak 1"],
  "a waking of Velmo": ["唤醒Velmo"],
  "a question to an expert": ["question"],
  "a post": ["post"],
  "a comment": ["comment"],
  "a tip": ["打赏动态"],
  "a like": ["like"],
  "a follow": ["follow"],
  "a dream for strangers": ["bottle"],
  "an echo": ["bottleReply"],
};

describe.each(Object.entries(CALLS))("%s", (name, [call, press]) => {
  it("is booked once when it arrives twice", async () => {
    const app = await shopper();
    server.faults.add({ on: call, how: "twice" });
    await press(app);
    expect(bookedFor(ANNA)).toEqual(BOOKED[name]);
  });

  /** The answer gets lost, and the network with it. */
  function loseAnswer() {
    // Cuts only the first matching answer. The spy below then shuts the whole network as soon as
    // the server records that call, so the app can't quietly repeat it before the second press.
    server.faults.add({ on: call, how: "cut", times: 1 });
    // Taken out before the spy replaces it; otherwise the call inside the spy would come back to
    // the spy.
    const { record } = server.faults;
    vi.spyOn(server.faults, "record").mockImplementation((entry) => {
      // Recorded paths are concrete, so the pattern is cut to its beginning: `POST
      // /social/feed/.*` becomes `POST /social/feed/`.
      if (`${entry.method} ${entry.path}`.startsWith(call.replace(".*", "")))
        server.faults.add({ on: ".*", status: 503 });
      record(entry);
    });
  }
  function mend() {
    // The spy has to go along with the faults: left in place, it would shut the network again when
    // the second press arrives.
    vi.mocked(server.faults.record).mockRestore();
    server.faults.clear();
  }

  it.each(["", " in an app that was ended"])(
    "is booked once when its answer is lost and it is pressed again%s",
    async (ended) => {
      const app = await shopper();
      loseAnswer();
      await press(app);
      mend();
      // A new app knows of the first press only what the old one had put on its disk or what the
      // server tells it.
      const next = ended ? await start(app) : app;
      await press(next);
      expect(bookedFor(ANNA)).toEqual(BOOKED[name]);
    },
  );

  it("is booked for nobody who logs in meanwhile", async () => {
    // Ben gets energy and a dream of his own, so a purchase sent in his name by mistake would not
    // fail for want of energy.
    await shopper(BEN);
    // Moves the moment of the handover from the first answer to the sixth. If a press brings fewer
    // answers, nobody takes over and Ben's books must be empty all the same.
    for (let after = 1; after <= 6; after++) {
      // A new user for each moment, 13700137001 to 13700137006, so that no earlier round has
      // already used up the deed.
      const app = await shopper(`1370013700${after}`);
      // Of an earlier reward the server has not heard yet: it is told before anything is spent.
      server.faults.add({ on: "POST /energy/claim", status: 503, times: 1 });
      await app.earnEnergy(1, "开始", { claimType: "standin_reveal", sourceId: "letter_0" });
      const send = globalThis.fetch;
      let answers = 0;
      // The phone is handed over just as this answer comes in.
      vi.spyOn(globalThis, "fetch").mockImplementation(async (...request) => {
        const answer = await send(...request);
        answers += 1;
        // Compared with `===`, since logging out and in may fetch too: their answers raise the
        // count past `after` and don't start a second handover.
        if (answers === after) {
          await app.logoutAccount();
          await app.logIn(BEN);
        }
        return answer;
      });
      await press(app);
      // Without this the next round would take the spy for the real `fetch` and wrap it again.
      vi.mocked(globalThis.fetch).mockRestore();
      // `after` stands on both sides only to show in a failure which answer it was.
      expect([after, bookedFor(BEN)]).toEqual([after, []]);
    }
  });
});
