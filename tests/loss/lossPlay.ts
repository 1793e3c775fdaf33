import type { Shared } from "@server/http";
import { localClock } from "@/core/time";
import type { LivingApp } from "./lossPhone";
import { isStored } from "./lossSleeper";
import { type Owner, type Plan, pick } from "./lossUser";

const CIRCLE = "@velmo_sleep_squad";
const CLASSES = "@velmo_night_school";
/** Nights that she shares with her circle, others than those that she shows to all. */
const NIGHTS = ["2026-06-04", "2026-06-08"];
/** What each phone puts into its cart. */
export const WANTED = { first: "silk_mask", second: "lavender_mist" };
const SAVINGS = 100_000;

/** How Alipay says that it ended, which is not always how it did. */
const ALIPAY_CODES = ["9000", "9000", "6001", "6004"];

/** Pays for all that lies in the cart, as its page does. */
async function buyCart(app: LivingApp, method: "energy" | "alipay"): Promise<boolean> {
  await app.loadShopStore();
  await app.fetchShopProducts();
  const lines = app.getCartItems();
  const totals = app.calcOrderTotals(app.resolveCartProducts());
  return (await app.pay({ method, lines, fromCart: true, totals })).isPaid;
}

/** What she does in company, and for energy. */
export const PLAY_THEMES: readonly (readonly Plan[])[] = [
  [
    (_count, _random, seen) => {
      const run = async (app: LivingApp) => (await app.joinSleepSquad("浅睡易醒型")).ok && isStored(app, CIRCLE);
      return seen.circle ? undefined : { name: "circle", value: "joined", run };
    },
    (_count, random, seen) => {
      const nightDate = pick(random, NIGHTS);
      if (!seen.circle) return undefined;
      return {
        name: `circle night ${nightDate}`,
        value: "there",
        async run(app) {
          await app.recordSquadUserCheckIn(nightDate);
          return isStored(app, CIRCLE);
        },
      };
    },
    (_count, _random, _seen, owner) => ({
      name: `${owner}'s class ${localClock().date}`,
      value: "there",
      async run(app) {
        await app.completeNightSchoolSession({ persona: null, recentRecords: [] });
        return isStored(app, CLASSES);
      },
    }),
  ],
  [
    (_count, _random, _seen, owner) => ({
      name: WANTED[owner],
      value: undefined,
      run: async (app) => (await app.addToCart(WANTED[owner])) === "ok",
    }),
    (_count, random, _seen, owner) => {
      const isAnswerLost = random() > 0.5;
      return {
        name: `${owner}'s purchase`,
        value: undefined,
        async run(app) {
          if (isAnswerLost) app.failing.add("/shop/purchase");
          return buyCart(app, "energy");
        },
      };
    },
    (_count, random, _seen, owner) => {
      const [isAnswerLost, code, pays] = [random() > 0.5, pick(random, ALIPAY_CODES), random() > 0.5];
      return {
        name: WANTED[owner],
        value: undefined,
        async run(app) {
          if ((await app.addToCart(WANTED[owner])) !== "ok") return false;
          if (isAnswerLost) app.failing.add("/shop/alipay/confirm");
          Object.assign(app.phone.alipay, { code, pays });
          // However the payment ends, the thing is hers or still in the cart.
          await buyCart(app, "alipay");
          return true;
        },
      };
    },
  ],
];

export const saveEnergy = async (app: LivingApp, { store }: Shared) =>
  store.set("energy", (await app.getApiSubjectId()) ?? "", { ...app.getEnergyAccount(), balance: SAVINGS });

/** What was put into the cart lies there still, or was bought. */
export async function countWanted(app: LivingApp, owner: Owner, { store }: Shared): Promise<number> {
  await app.loadShopStore();
  const productId = WANTED[owner];
  const orders = store.list<{ productId: string; quantity: number; status: string }[]>("orders");
  const bought = orders.flatMap(({ value }) => value).filter(({ status }) => status === "completed");
  const pieces = [...bought, ...app.getCartItems()].filter((line) => line.productId === productId);
  return pieces.reduce((sum, { quantity }) => sum + quantity, 0);
}

/** How this phone shows her circle and her classes. */
export async function lookAtPlay(app: LivingApp, owner: Owner): Promise<[name: string, value: unknown][]> {
  const [{ squad, owedNights = [] }, { sessions }] = await Promise.all([
    app.sleepSquad.load(),
    app.loadNightSchoolState(),
  ]);
  const counted = [...(squad?.userCheckInDates ?? []), ...owedNights];
  return [
    ["circle", squad ? "joined" : undefined],
    ...NIGHTS.filter((date) => counted.includes(date)).map((date): [string, string] => [
      `circle night ${date}`,
      "there",
    ]),
    ...sessions.map(({ nightDate }): [string, string] => [`${owner}'s class ${nightDate}`, "there"]),
  ];
}
