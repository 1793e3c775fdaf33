/*
 * Supplies the contents of used phones in two ways. The lives open the app on a given server and
 * disk and let a guest, a user or a programme member act there, so that the app itself does the
 * writing. OTHERS is plain data by storage key, put together from the samples above it. Those
 * samples share one evening, one plant and one pest, so a change to a shared value shows in
 * several entries.
 */
import type { RunningServer } from "@server/app";
import { JOIN, night as written } from "@tests/kits/cbtiNights";
import { ANNA, BEN, openPhone, wake } from "@tests/kits/cbtiPhone";
import { THEMES } from "@tests/loss/lossDeeds";
import type { LivingApp } from "@tests/loss/lossPhone";
import { sync } from "@tests/loss/lossWorld";
import { type Disk, startApp } from "@tests/phones";
import type { BottleEcho, ThrownBottleRef } from "@/features/pages/discover/bottles/types";
import type { PublishDraft } from "@/features/pages/discover/feed/publish/drafts";
import type { SleepPartner } from "@/features/pages/discover/unshown/partners";
import type { PeerGarden } from "@/features/play/garden/peers/types";
import type { DreamGardenState, GardenPest, GardenPlant } from "@/features/play/garden/rules/types";
import type { Payment } from "@/features/play/shop/payment";
import type { LocalShopOrder, ShopState } from "@/features/play/shop/types";
import type { NightSoundSummary } from "@/features/sound/bridge/types";
import type { BedtimeStorySeries } from "@/features/talk/bedtimeStory/types";
import type { ConsultAnalyticsEvent } from "@/features/talk/consult/analytics";
import type { ConsultSession } from "@/features/talk/consult/consultTypes";
import { inCloud } from "../../scripts/threeYears";

/**
 * The import stands inside the function so that it runs at the call. Both callers await startApp
 * first; an import at the top of the module would load the app before its server and disk are
 * given.
 */
const openApp = async (): Promise<LivingApp> => ({
  ...(await import("@tests/loss/lossApp")),
  notices: [],
  nextCall: async () => {},
  failing: new Set(),
});

/** What people do in the loss test, once each. */
async function doAll(app: LivingApp): Promise<void> {
  // Both consents come before the plans, since a deed that failed for want of one would go
  // unnoticed in the loop below.
  await app.updatePrivacyConsent({ sleepMonitoring: true, deviceHealthData: true });
  // Numbers the plans across all themes: with themes of 2 and 3 plans the counts run from 0 to 4,
  // and no two plans get the same one.
  for (const [count, plan] of THEMES.flat().entries()) {
    // The constant 0.1 gives each plan the same number whenever it asks, so runs don't differ by
    // chance. A plan may answer nothing, and then run and catch are both skipped. A deed whose
    // promise fails is passed over and the next one still has its turn, but an error thrown while
    // the plan is being made ends the life.
    await plan(count, () => 0.1, {}, "second")
      ?.run(app)
      .catch(() => undefined);
  }
  // Stands after the loop so that it covers what all the deeds have left behind.
  await sync(app);
}

/**
 * Answers nothing: the result is what lies in the server and the disk that were handed in, so the
 * caller keeps both and reads them once the promise has resolved.
 */
export type Life = (server: RunningServer, disk: Disk) => Promise<void>;

const liveAsGuest: Life = async (server, disk) => {
  await startApp(server, disk);
  const app = await openApp();
  // No login happens in this life, so the session is asked for here, before the first deed.
  await app.ensureApiSession();
  await doAll(app);
};

/** A user who has worn a ring for years, over a bed and under a radar: some of that comes from the cloud. */
const liveAsUser: Life = async (server, disk) => {
  const { logIn, getApiSubjectId } = await startApp(server, disk);
  const app = await openApp();
  await logIn(ANNA);
  // Asked for only after logIn, so that the id is this user's. An id of "anna" gives the owner
  // "user:anna", and each row's key is that, a colon and the domain.
  const owner = `user:${await getApiSubjectId()}`;
  for (const [domain, data] of Object.entries(inCloud(3))) {
    // A list keeps its first 3 entries, so one of 1000 would shrink to 3; a domain that is a
    // single object is taken whole.
    const few = Array.isArray(data) ? data.slice(0, 3) : data;
    // Goes straight into the store instead of through the app, and therefore has to bring the
    // domain and a version along itself.
    server.store.set("domain", `${owner}:${domain}`, { domain, version: 9, data: few });
  }
  // Comes between the rows and the deeds, so that the deeds meet a phone that has had its chance
  // to fetch the user's past. doAll syncs once more at its end.
  await sync(app);
  await doAll(app);
};

/** Two weeks in the programme, and the window that follows from them. */
const liveAsMember: Life = async (server, disk) => {
  // Sets the time before the phone is opened, so that the programme is joined on this day.
  wake("05-25T13:00");
  const phone = await openPhone(server, BEN, disk);
  await phone.joinCbti(JOIN);
  await phone.answerBoth();
  // Nights 1 to 14, both included, make up the two weeks, and each is given the same written
  // night.
  await phone.live(1, 14, written("23:00", 40));
  await phone.addWorry("明天的会", null);
};

/**
 * Holds the functions, not their results: nothing is lived until one is called with a server and a
 * disk.
 */
export const LIVES = { guest: liveAsGuest, user: liveAsUser, member: liveAsMember };

/**
 * Spreading a literal only groups short fields on a line; the result is one flat object. The
 * samples below are written the same way.
 */
const address = {
  ...{ id: "address_1", receiverName: "小夜", phone: ANNA, region: "上海市", detail: "月光路 1 号" },
  isDefault: true,
};
/**
 * The sums follow from the one item: 1 × 800 makes totalEnergy 800, and totalRmb stays 0 because
 * energy paid, though the item still carries its price of 49.
 */
const order: LocalShopOrder = {
  ...{ id: "order_1", address, payMode: "energy", totalEnergy: 800, totalRmb: 0, status: "paid", createdAt: 1 },
  items: [{ productId: "sleep_mask", quantity: 1, productName: "眼罩", energyPrice: 800, rmbPrice: 49 }],
};
const shop: ShopState = { cart: [{ productId: "sleep_mask", quantity: 2 }], addresses: [address], orders: [order] };
/**
 * Takes the shop's cart list itself as its lines, in keeping with fromCart, so a change to the
 * cart above changes the payment too.
 */
const payment: Payment = {
  ...{
    id: "VL1",
    method: "alipay",
    lines: shop.cart,
    names: ["眼罩"],
    fromCart: true,
    startedAt: 1,
    earlierOrders: [],
  },
};
/**
 * Carries its offset: 22:00 in Shanghai is 14:00 UTC, so the date is 2026-06-14 by either
 * reckoning and agrees with day.
 */
const at = "2026-06-14T22:00:00.000+08:00";
/**
 * A consultation caught midway: one fact is noted and the question about the number of wakings
 * still waits for its answer. The event below names the same sessionId.
 */
const current: ConsultSession = {
  ...{ sessionId: "case_1", status: "active", phase: "clarify", topicLabel: "夜里醒来" },
  ...{ chiefComplaint: "夜里总醒", caseSummary: "夜里总醒", clarifyRound: 1, disclaimerShown: true },
  facts: [{ key: "since", label: "多久了", value: "两周" }],
  pendingQuestion: { id: "q_1", slotKey: "wakes", label: "次数", prompt: "醒几次？", type: "text" },
  turns: [{ role: "user", text: "夜里总醒", at }],
  ...{ openedAt: at, lastTurnAt: at },
};
const turn: ConsultAnalyticsEvent = { name: "consult_turn", at, sessionId: "case_1", phase: "clarify" };
/**
 * Its key in OTHERS ends in the date of recordedAt; move the two together.
 */
const sounds: NightSoundSummary = {
  ...{ usedSound: true, recipeId: "deep_rain_night", primarySound: "rain_terrace", hasNoiseLayer: true },
  ...{ playDurationMinutes: 40, onsetTriggeredFadeOut: true, nightRescueTriggered: false, recordedAt: at },
};

const day = "2026-06-14";
const plant: GardenPlant = {
  ...{ plotIndex: 3, seedId: "seal_bottle", seedLabel: "缄口种", questId: "event:E01", vigor: "bloom", wither: 1 },
  ...{ plantedNightDate: "2026-06-10", plantedAt: at, lastHarvestDay: day },
};
/**
 * Only plotIndex ties the pest to its plant, so the 3 here has to follow the plant's.
 */
const pest: GardenPest = { id: "own_0", plotIndex: 3, slot: 0, monsterId: "ddl", spawnedDay: day };
/**
 * The amounts that count for one day each have a day field of their own beside them, such as
 * overflowDew with overflowDewDay. All are set to day, so they speak of the same date.
 */
const garden: DreamGardenState = {
  ...{
    plants: [plant],
    pests: [pest],
    pestSpawnDay: day,
    pestsHeardDay: day,
    nourishKind: "hurt",
    lastNourishDay: day,
  },
  ...{
    overflowDew: 3,
    overflowDewDay: day,
    gardenSeEarned: 7,
    gardenSeEarnedDay: day,
    dewVisits: 1,
    dewVisitsDay: day,
  },
  fed: { nightDate: day, verdict: "hurt bud 2 measured", before: [plant], infested: ["plant"] },
  owner: "anna",
};
/**
 * Holds the very same plant and pest objects as the user's own garden, not copies. Its id "peer"
 * comes back in OTHERS, as the helper's peerId and as the key of the pests' overlay, and has to be
 * changed in all three places.
 */
const classmate: PeerGarden = {
  ...{ id: "peer", alias: "月下行者", avatar: "🌙", plants: [plant], pests: [pest], pestSpawnDay: day },
  ...{ overflowDew: 0, overflowDewDay: day, nourishKind: "hurt" },
};

const series: BedtimeStorySeries = {
  ...{ id: "story_series_1", worldId: "moon_library", episode: 2, startedAt: 1, lastPlayedAt: 2, status: "active" },
};
/**
 * Has no type of the app, unlike most samples here, so the compiler won't notice when the stored
 * shape changes. Its playbackId agrees with the episodeId that stands beside it in OTHERS.
 */
const bookmark = {
  ...{ contentVersion: "v1", playbackId: "story_1", segmentIndex: 1, chunkIndex: 0, seconds: 12, engine: "cloud" },
  voice: { voiceStyleId: "gentle_companion" },
};
const note = {
  id: "nsw_1",
  nightDate: day,
  text: "今晚不刷手机",
  createdAt: at,
  episodeIndex: 3,
  alias: "我",
  avatar: "",
};

const bottle: ThrownBottleRef = { id: "bottle_1", snippet: "海水漫过台阶", thrownAt: at, mood: "平静" };
/**
 * Answers the bottle above by repeating its id and snippet. OTHERS lists this echo's id under seen
 * while read is still false, so the two marks are kept apart.
 */
const echo: BottleEcho = {
  ...{ id: "reply_1", bottleId: "bottle_1", bottleSnippet: "海水漫过台阶", replyText: "我也去过那里" },
  ...{ createdAt: at, read: false, source: "remote" },
};
const draft: PublishDraft = {
  ...{ id: "draft_1", publishType: "mood", publishText: "今晚早点放下手机", selectedPhotos: [], publishMood: null },
  ...{ sleepDuration: "7", sleepScoreInput: "", nightDate: day, isKept: true },
};
const partner: SleepPartner = {
  ...{ id: "1", avatar: "🌙", name: "月下行者", sleepType: "浅睡易醒型", tag: "易醒", similarity: 90 },
  ...{ connectedAt: 1, encourageCount: 1, lastEncourageAt: 1 },
};

/** What screens, devices and rare moments write, as it stands in the stores' memory. */
export const OTHERS: Readonly<Record<string, unknown>> = {
  "@sleep_last_mix_state_v2": { slots: { slotA: { sceneId: "rain_terrace", volume: 0.7 } }, masterVolume: 0.8 },
  "@sleep_sound_hardware_pref_v1": { sn: "246F28ABC700", productKey: "qel_ib", userPicked: true },
  "@sleep_sound_sensor_bridge_settings_v1": {
    ...{ autoFadeOutOnSleep: false, rescueFadeInOnAwake: false },
    ...{ autoPlayOnBedPresence: true, adaptiveSnoreMasking: false },
  },
  "@sleep_sound_summary_v1:2026-06-14": sounds,
  "@velmo/pillow_auto_intervention": true,
  "@velmo/radar_ble_nights_v1": [
    { deviceId: "246F28ABC61A", nightDate: "2026-06-14", samples: [{ t: 1, hr: 56, inBed: 1 }], updatedAt: 1 },
  ],
  "@velmo_advice_analytics:v2:user%3Aanna": [{ name: "advice_opened", at, origin: "home" }],
  "@velmo_auto_memory_v1": true,
  "@velmo_cbti_invitation_closed": "2026-06-14",
  "@velmo_companion_chat_style_v1": "explain",
  "@velmo_companion_draft_v1": "今晚",
  "@velmo_companion_first_night": { completedAt: 1, chosenPath: "story" },
  "@velmo_companion_last_auto_style_v1": "consult",
  "@velmo_companion_message_count": 120,
  "@velmo_companion_quick_tools": ["meditation"],
  "@velmo_consult_analytics:v1": [turn],
  "@velmo_bedtime_story_series": series,
  "@velmo_bedtime_story_playback": { episodeId: "story_1", owner: "user:anna", bookmark },
  "@velmo_debug_night_lab_enabled": "1",
  "@velmo_debug_night_school_always_open": "0",
  "@velmo_debug_night_school_ep6_lab": "0",
  "@velmo_debug_night_school_forced_episode": "6",
  "@velmo_debug_night_school_game": "1",
  "@velmo_bottle_echoes": { thrown: [bottle], echoes: [echo], seen: [echo.id] },
  "@velmo_bottle_words": { text: "我在海边", mood: "平静" },
  "@velmo_discover_bottle_nudge": true,
  "@velmo_discover_drafts": { open: draft, aside: [] },
  "@velmo_fished_dream": "海水漫过台阶",
  "@velmo_partners": [partner],
  "@velmo_peek_daily": { date: day, count: 2, lastPeekAt: 1, corners: ["left", "top"] },
  "@velmo_pet_invite_speak_v1": { dayKey: day, spokenIds: ["ritual"], spokenAt: [1] },
  "@velmo_dreamBottles": [{ id: "bottle_1", content: "海水漫过台阶", thrownAt: at, mood: "平静" }],
  "@velmo_dream_recording_v1": { id: "dream_1_a", text: "我在海边", mood: "平静", tags: ["#海"], filedOn: day },
  "@velmo_last_steps_band": { device: "A1:B2", count: 5200, date: day },
  "@velmo_night_school_presence_mode": "simulated",
  "@velmo_night_school_wall": [note],
  "@velmo_report_trend_notified": { weekKey: "2026-06-08", keys: ["deep"], night: day },
  "@velmo_standin_garden_seed_drop_v1": [{ nightDate: day, seedId: "star_seed", reportId: "report_1" }],
  "@velmo_consult_session_v4": { current, paused: null },
  "@velmo_dev_tools_unlocked": true,
  "@velmo_legal_consent_v1": { version: "1", acceptedAt: at },
  "@velmo_privacy_consent_device_asked": true,
  "@velmo_privacy_consent_ecg_asked": true,
  "@velmo_dream_garden_v1": garden,
  "@velmo_garden_inbound_help_v1": { day, helpers: [{ peerId: "peer", alias: "月下行者", count: 2 }], locked: true },
  "@velmo_peer_gardens_v1": [classmate],
  "@velmo_peer_pests_overlay_v1": { peer: { day, pests: [pest], kind: "hurt" } },
  "@velmo_energy_claims_v1:anna": [
    { claimType: "standin_reveal", sourceId: "letter_1", amount: 3, total: 3, description: "来信", at },
  ],
  "@velmo_forced_wake_payment": 1,
  "@velmo_report_gap_notified": { since: "2026-06-10", on: "2026-06-12" },
  "@velmo_report_milestone_notified": { portraitChapter: 5, experiments: ["exp_1"] },
  "@velmo_shop_payment_v1": payment,
  "@velmo_sleep_experiment_v1": { id: "exp_0", status: "active", ownerKey: "user:anna" },
  "@velmo_sleep_history_clear_boundary_v1": { at: 1, throughNight: "2026-05-01" },
  "@velmo_sync_unanswered:profile": [{ name: "2:18:99", base: { bio: "8:77" } }],
  "@velmo_user_facts_sync_deleted_v2": ["behavior.nap.minutes@2026-06-01"],
  ecgImportsFrom: 1,
  lastCrpTimingHistorySyncAt: 1,
  "lastMeasureVitals:A1:B2": { heartRate: 57, spo2: 98, hrv: 44, temperature: 36.5 },
  lastMorningSleepSyncDate: "2026-06-14 420",
  "lastMorningSleepSyncDate:A1:B2": "2026-06-14",
  night_school_step_rewards_v1: ["2026-06-14:homework"],
  notifications_asked_v1: true,
  notifications_last_tap_v1: "notice_1",
  shop_mvp_v1: shop,
  sleep_guests_to_merge: [{ userId: "anna", guestToken: "token" }],
  "userDevices.removed.v1": ["custom:old"],
  vl_deleted_owners_v1: ["user:ben"],
  vl_device_reading_preferences_v1: { size: "large", weight: "bold" },
  vl_healthwear_settings: { A1: { ...{ heartMonitor: false, interval: 5, heartLimit: 120 }, stepGoal: 6000 } },
};
