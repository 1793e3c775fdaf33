/*
 * Runs whole apps against a server started for the test and checks that what a person saved
 * survives two phones on one account, sudden kills, failing storage and a change of owner. Each
 * app works on a disk of its own; a kill is played by starting another app on a copy of an earlier
 * one's disk, so only what had been written there lives on. Tests then edit, push and pull in a
 * chosen order and compare what the apps load with what the server holds. Feature modules are
 * imported after the start of the app they are to work on.
 */
import { type RunningServer, startServer } from "@server/app";
import { type App, CODE, copiesOf, type Disk, startApp } from "@tests/phones";
import { afterAll, afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { NightUpdate } from "@/features/nights/sleep/types";
import type { SyncDomainOwner } from "@/features/user/sync/domains";
import { byId } from "@/features/user/sync/merge";

const ANNA = "13800138000";
const BEN = "13900139000";

let server: RunningServer;
// Silenced once for the whole run and given back in afterAll. Tests that spy on fetch restore just
// that spy, so the console stays quiet for the next ones.
vi.spyOn(console, "warn").mockImplementation(() => {});
vi.spyOn(console, "info").mockImplementation(() => {});
vi.spyOn(console, "log").mockImplementation(() => {});

beforeEach(async () => {
  // A new server for each test keeps its stored domains and faults from reaching the next. The
  // helpers below read this variable when they are called, so they work only inside a test.
  server = await startServer({ fixedCode: CODE });
});
afterEach(() => server.close());
afterAll(() => vi.restoreAllMocks());

/** Starts an app on its own disk: one that was killed before in this test still lives, and must not meddle with it. */
const start = (disk?: Disk) => startApp(server, structuredClone(disk));
/**
 * Passes no disk, so two calls with one number give two separate phones of the same account, not
 * one phone started twice.
 */
async function startAs(number: string): Promise<App> {
  const app = await start();
  await app.logIn(number);
  return app;
}

/**
 * The "sv" locale writes dates as YYYY-MM-DD, and the zone decides which day it is: at 17:00 UTC
 * on 1 May it is already 01:00 in Shanghai, which gives 2 May. Shanghai keeps no summer time, so
 * steps of 86,400,000 ms are whole calendar days there.
 */
const nightDate = (daysAgo: number) =>
  new Date(Date.now() - daysAgo * 86_400_000).toLocaleDateString("sv", { timeZone: "Asia/Shanghai" });
/**
 * Holds only measured sleep, without mood or check-in, so that a test can tell which fields came
 * from a phone's answers and which from its device.
 */
const night = (daysAgo: number): NightUpdate => ({
  nightDate: nightDate(daysAgo),
  durationMinutes: 420,
  primarySource: "device_sleep",
});

/**
 * The least a joinable record needs: an id by which two lists are matched, and a text that can
 * differ under the same id.
 */
interface Dream {
  id: string;
  text: string;
}

/**
 * Shared with the storage tests, which refuse writes for just this key and let the others through.
 */
const LIST_KEY = "@velmo_list_of_this_test";

/** A diary as features have one: a list in a store, under a domain that no feature of this build has taken. */
function openDiary({ createStoredState, registerSyncDomain, kv }: App, meet = async () => {}) {
  // Looks at the outer array only, not at the records in it. It serves both the text read from the
  // disk and the data that comes from the server.
  const isList = (data: unknown): data is Dream[] => Array.isArray(data);
  const diary = createStoredState<Dream[]>({
    key: LIST_KEY,
    storage: kv,
    follows: "account",
    syncDomain: "bedtime_story",
    empty: () => [],
    decode: (stored) => (isList(stored) ? stored : undefined),
  });
  // Must run on every newly started app before the sync that is to carry the diary, since a
  // restarted app gets its registrations anew and not from its disk.
  registerSyncDomain<Dream[]>("bedtime_story", {
    collect: diary.load,
    accepts: isList,
    shape: byId(({ id }) => id),
    async apply(data, join) {
      // Gives a test a moment between the arrival of the server's list and its joining, in which
      // it can edit or push.
      await meet();
      // The join happens inside change, so it works on the list as it is after the wait above and
      // not on one read earlier. With push off, taking over the server's data isn't treated as an
      // edit to send back.
      await diary.change((local) => join(local, isList(data) ? data : []), { push: false });
    },
  });
  return diary;
}

describe("one account on two phones", () => {
  it("is paid for a night's monster on one of them, and hears so on the other", async () => {
    const earned: unknown[] = [];
    // Both rounds log in to the same account on a phone with an empty disk. The second can learn
    // only from the server that the night was already paid, hence 3 and then 0.
    for (const _ of [1, 2]) {
      await startAs(ANNA);
      const { claimPressureSmashBreathReward } = await import("@/features/play/pressure/smashRecord");
      earned.push((await claimPressureSmashBreathReward())?.earned);
    }
    expect(earned).toEqual([3, 0]);
  });

  it("takes over again only what has changed since", async () => {
    const [first, second] = [await startAs(ANNA), await startAs(ANNA)];
    await first.edit({ bio: "一" });
    await first.markQuestionnaireSkipped();
    await first.pushAllDomains();
    await second.pullBootstrap();
    // The spies are set after the first pull, so that the first takeover, which is expected, isn't
    // counted. A pull without news must leave both at 0; after the new bio only the profile's
    // count rises to 1.
    const [profile, persona] = (["profile", "persona"] as const).map((domain) =>
      vi.spyOn(second.syncDomainOwner(domain) as SyncDomainOwner<unknown>, "apply"),
    );
    await second.pullBootstrap();
    expect([profile, persona].map((taken) => taken?.mock.calls.length)).toEqual([0, 0]);
    await first.edit({ bio: "二" });
    await first.pushUnsent();
    await second.pullBootstrap();
    expect([profile, persona].map((taken) => taken?.mock.calls.length)).toEqual([1, 0]);
    expect((await second.loadUserProfile()).bio).toBe("二");
  });

  it("keeps what both changed while they were offline: added, edited and removed records of a list", async () => {
    const [first, second] = [await startAs(ANNA), await startAs(ANNA)];
    const diary = openDiary(first);
    // These three records become the common ground of both phones. Without a memory of it, a
    // record missing on one side could not be told from one that was added on the other.
    await diary.change(() => ["a", "b", "c"].map((id) => ({ id, text: id })));
    await first.bootstrapSync();
    openDiary(second);
    await second.bootstrapSync();

    // One phone removes "a" and adds "mine"; the other, below, edits "b" and adds "theirs".
    // Neither syncs in between, so both start from a, b, c.
    await diary.change((list) => [...list.filter(({ id }) => id !== "a"), { id: "mine", text: "mine" }]);
    // Restarted before its edits, so the list that was last in step with the server has to come
    // from the disk and not from memory.
    const again = await start(second.disk);
    const other = openDiary(again);
    await other.change((list) => list.map((dream) => (dream.id === "b" ? { ...dream, text: "edited" } : dream)));
    await other.change((list) => [...list, { id: "theirs", text: "theirs" }]);

    const killed = await start(first.disk);
    openDiary(killed);
    // This one goes first and uploads its list; the next then has to join the server's b, c, mine
    // with its own a, edited b, c, theirs. "a" must go, although the second phone still has it.
    await killed.bootstrapSync();
    await again.bootstrapSync();
    const expected = ["b:edited", "c:c", "mine:mine", "theirs:theirs"];
    // Sorted, because the test makes no claim about the order of the joined records.
    const print = (list: Dream[]) => list.map(({ id, text }) => `${id}:${text}`).sort();
    expect(print(other.get())).toEqual(expected);
    expect(print(copiesOf(server, "bedtime_story")[0] as Dream[])).toEqual(expected);
  });

  it("keeps both phones' fields of the profile, and its own where both changed the same", async () => {
    const [first, second] = [await startAs(ANNA), await startAs(ANNA)];
    await first.edit({ height: 181, bio: "一" });
    await first.pushDomain("profile");
    // Made without having seen the first phone's push. The join takes height 181 from the server
    // and weight 71 from here; bio was changed on both sides, so the syncing phone's own "二"
    // stays.
    await second.edit({ weight: 71, bio: "二" });
    await second.bootstrapSync();
    expect(copiesOf(server, "profile")).toMatchObject([{ height: 181, weight: 71, bio: "二" }]);
    // Here the first phone still holds bio "一", but has not touched it since sending it. Its new
    // nickname must go up without pulling the server's "二" back to "一".
    await first.edit({ nickname: "小夜" });
    await first.bootstrapSync();
    expect(copiesOf(server, "profile")).toMatchObject([{ height: 181, weight: 71, bio: "二", nickname: "小夜" }]);
  });

  it("brings the account's profile to a new phone instead of sending a new phone's profile up", async () => {
    const first = await startAs(ANNA);
    const known = { nickname: "小夜", bio: "你好", height: 181 };
    await first.edit(known);
    await first.pushDomain("profile");
    const second = await startAs(ANNA);
    expect(await second.loadUserProfile()).toMatchObject(known);
    // A push of everything is the moment at which a fresh phone's empty profile could replace the
    // account's, so the server is looked at only after it.
    await second.pushAllDomains();
    expect(copiesOf(server, "profile")).toMatchObject([known]);
  });

  it("sends what was saved just before the app was killed, and does not lay the older copy over it", async () => {
    const phone = await startAs(ANNA);
    await phone.pushAllDomains();
    // No push follows: the two fields exist only on this phone's disk when it is copied, while the
    // server still has the profile from before.
    await phone.edit({ nickname: "新名", bio: "最后一句" });
    const again = await start(phone.disk);
    // Comes before the sync on purpose, so that the server's older profile reaches the app while
    // the saved edit is still unsent.
    await again.refreshRemoteUserProfile();
    await again.bootstrapSync();
    expect(await again.loadUserProfile()).toMatchObject({ nickname: "新名", bio: "最后一句" });
    expect(copiesOf(server, "profile")).toMatchObject([{ nickname: "新名", bio: "最后一句" }]);
  });

  it("keeps an edit that was made and sent while an older copy was on its way", async () => {
    const phone = await startAs(ANNA);
    await phone.edit({ bio: "旧" });
    await phone.pushAllDomains();
    const answered = vi.fn();
    // Kept before the spy takes its place, so that the mock can reach the real server without
    // calling itself.
    const send = globalThis.fetch;
    // Replaces one call only. The pull's answer with "旧" is already in hand when the edit to "新"
    // is made and pushed; that push goes through the ordinary fetch, and only then does the pull
    // receive its outdated answer.
    const spy = vi.spyOn(globalThis, "fetch").mockImplementationOnce(async (...call) => {
      const answer = await send(...call);
      answered();
      await phone.edit({ bio: "新" });
      await phone.pushDomain("profile");
      return answer;
    });
    await phone.pullBootstrap();
    spy.mockRestore();
    // Proves that the pull really went through the mock; otherwise the last check could pass
    // without the two ever having crossed.
    expect(answered).toHaveBeenCalled();
    expect((await phone.loadUserProfile()).bio).toBe("新");
  });

  it("keeps a half-written form and the sounds of a night that goes on, whatever comes from the cloud", async () => {
    const phone = await startAs(ANNA);
    await phone.updatePrivacyConsent({ cloudHealthSync: true, audioClipMetadataSync: true });
    const chat = await import("@/features/talk/chat/model/chatStore");
    const { keepToolForm, newToolCard } = await import("@/features/talk/chat/model/toolCards");
    const clips = await import("@/features/sound/sleepMonitor/clipStore");
    const heard = (id: string) => ({
      ...{ id, uri: "", sessionId: "a", durationMillis: 9, confidence: 1 },
      ...{ type: "snore" as const, timestamp: new Date().toISOString() },
    });
    const card = newToolCard("dream_interpret");
    await chat.appendChatMessages(card);
    await clips.keepClip(heard("first"), nightDate(0));
    await clips.saveClips({ push: true });
    await phone.pushAllDomains();

    // The form's text is kept on the phone, apart from the message that carries the card. The push
    // after it must send the new message without this text.
    await keepToolForm(card.id ?? "", { text: "我在海底" });
    await chat.appendChatMessages({ role: "user", text: "晚安" });
    await phone.pushAllDomains();
    // The lookahead fails if the form's text appears anywhere in the server's copy, and the rest
    // demands the message. Stringified JSON has no raw line breaks, so the dots span all of it.
    expect(JSON.stringify(copiesOf(server, "chat_messages"))).toMatch(/^(?!.*海底).*晚安/);
    await clips.keepClip(heard("second"), nightDate(0));
    // Saved without a push, so the server knows only "first". The pull below must not take the
    // missing "second" for a removed clip.
    await clips.saveClips({ push: false });
    const again = await start(phone.disk);
    await again.pullBootstrap();
    // Imported again after the restart, so that the checks read through the app that started from
    // the copied disk and not through the bindings taken above.
    const { loadChatMessages } = await import("@/features/talk/chat/model/chatStore");
    const { loadSleepAudioClips } = await import("@/features/sound/sleepMonitor/clipStore");
    const { toolForms } = await import("@/features/talk/chat/model/toolForms");
    // An array in toMatchObject must also have the same length, so this rules out doubled messages
    // as well as lost ones.
    expect(await loadChatMessages()).toMatchObject([{ state: "opened" }, { text: "晚安" }]);
    expect(await toolForms.load()).toEqual({ [card.id ?? ""]: { text: "我在海底" } });
    expect(await loadSleepAudioClips()).toMatchObject([{ id: "second" }, { id: "first" }]);
  });

  it("joins the histories when the cloud is allowed late, instead of sending the short one over the long one", async () => {
    const old = await startAs(ANNA);
    await old.updatePrivacyConsent({ cloudHealthSync: true });
    for (const daysAgo of [5, 4, 3]) await old.upsertSleepNight(night(daysAgo));
    await old.pushDomain("sleep_nights");
    await old.updatePrivacyConsent({ cloudHealthSync: false });
    // Leaves the account with three nights in the cloud and a consent that forbids them, so the
    // next phone starts without that history.
    await old.pushDomain("privacy_consent");

    const fresh = await startAs(ANNA);
    await fresh.upsertSleepNight(night(1));
    expect(fresh.getSleepNightsSync()).toHaveLength(1);
    await fresh.updatePrivacyConsent({ cloudHealthSync: true });
    // The consent call resolves before the older nights have to be there, so the test waits for
    // them: three from the cloud and one of its own make 4. Pushing earlier could send the single
    // night alone.
    await vi.waitFor(() => expect(fresh.getSleepNightsSync()).toHaveLength(4));
    await fresh.pushDomain("sleep_nights");
    expect(copiesOf(server, "sleep_nights")).toMatchObject([{ length: 4 }]);
  });

  // The two ways by which a restarted app may first speak to the server. In both it has to learn
  // of the withdrawn consent before it sends a night.
  it.each<[string, (again: App) => Promise<unknown>]>([
    ["entry", (again) => again.bootstrapSync()],
    ["first push, which comes before its pull", (again) => again.pushDomain("sleep_nights")],
  ])("sends no night that the other phone has forbidden since, at its %s", async (_name, send) => {
    const [phone, other] = [await startAs(ANNA), await startAs(ANNA)];
    await phone.updatePrivacyConsent({ cloudHealthSync: true });
    await phone.pushDomain("privacy_consent");
    await other.pullBootstrap();
    await other.updatePrivacyConsent({ cloudHealthSync: false });
    await other.pushDomain("privacy_consent");
    const again = await start(phone.disk);
    // Secures the starting point: the copied disk still says yes while the server already says no.
    // Were this false, the test would prove nothing.
    expect((await again.loadPrivacyConsent()).cloudHealthSync).toBe(true);
    await again.upsertSleepNight(night(1));
    await send(again);
    expect(again.getPrivacyConsentSync().cloudHealthSync).toBe(false);
    // An empty list means that not even an empty or shortened copy of the nights was stored.
    expect(copiesOf(server, "sleep_nights")).toEqual([]);
  });

  it("sends no night from an app that has stayed open for hours since the other phone forbade it", async () => {
    const [phone, other] = [await startAs(ANNA), await startAs(ANNA)];
    await phone.updatePrivacyConsent({ cloudHealthSync: true });
    await phone.pushDomain("privacy_consent");
    // Lets this phone hear the consent as still given shortly before the other one withdraws it,
    // so its knowledge is fresh now and out of date only once the clock has moved.
    await phone.pullBootstrap();
    await other.pullBootstrap();
    await other.updatePrivacyConsent({ cloudHealthSync: false });
    await other.pushDomain("privacy_consent");
    // Only Date is faked. Timers stay real, so that requests and waits in the app and the server
    // go on running.
    vi.useFakeTimers({ toFake: ["Date"] });
    try {
      vi.setSystemTime(Date.now() + 61 * 60_000);
      await phone.upsertSleepNight(night(1));
      // "kept" says that the night stayed on the phone. The push must have asked for the consent
      // again, as no pull is called here after the withdrawal.
      expect(await phone.pushDomain("sleep_nights")).toBe("kept");
    } finally {
      // In a finally, because a failed check would otherwise leave the later tests on the shifted
      // clock.
      vi.useRealTimers();
    }
    expect([phone.getPrivacyConsentSync().cloudHealthSync, copiesOf(server, "sleep_nights")]).toEqual([false, []]);
  });

  it("hears on a return after an hour what the other phone has forbidden", async () => {
    const [phone, other] = [await startAs(ANNA), await startAs(ANNA)];
    await phone.updatePrivacyConsent({ cloudHealthSync: true });
    await phone.pushDomain("privacy_consent");
    await other.pullBootstrap();
    await other.updatePrivacyConsent({ cloudHealthSync: false });
    await other.pushDomain("privacy_consent");
    vi.useFakeTimers({ toFake: ["Date"] });
    const allowsAfter = async (minutes: number) => {
      // The faked clock stands still between calls, so the steps add up: first 50 minutes, then 50
      // + 15 = 65. At 50 the phone may still go by its old knowledge; at 65, past the hour, it has
      // to have asked.
      vi.setSystemTime(Date.now() + minutes * 60_000);
      await phone.resumeMemorySync();
      return phone.getPrivacyConsentSync().cloudHealthSync;
    };
    try {
      expect([await allowsAfter(50), await allowsAfter(15)]).toEqual([true, false]);
    } finally {
      vi.useRealTimers();
    }
  });

  it("brings the answers of one phone and the sleep of the other together, in the cloud too", async () => {
    const [first, second] = [await startAs(ANNA), await startAs(ANNA)];
    for (const phone of [first, second]) await phone.updatePrivacyConsent({ cloudHealthSync: true });
    const answers = { subjectiveMood: 3, checkInAt: new Date().toISOString() } as const;
    await first.upsertSleepNight({ nightDate: nightDate(1), ...answers });
    await second.upsertSleepNight(night(1));
    // Three syncs are needed: the first phone sends its answers, the second joins them with its
    // sleep and sends the whole, and the first comes back to fetch that.
    await first.bootstrapSync();
    await second.bootstrapSync();
    await first.bootstrapSync();
    const whole = [{ ...night(1), ...answers }];
    expect([first.getSleepNightsSync(), second.getSleepNightsSync()]).toMatchObject([whole, whole]);

    // An older app may have left the cloud with less of the night.
    for (const { key, value } of server.store.list<{ domain: string; version: number }>("domain", "user:")) {
      if (value.domain !== "sleep_nights") continue;
      // The raised number makes this poorer copy look like news to the phone. Taking it over must
      // not cost the mood and check-in, and the phone has to send them up again.
      server.store.set("domain", key, { ...value, data: [night(1)], version: value.version + 1 });
    }
    await second.bootstrapSync();
    expect(copiesOf(server, "sleep_nights")).toMatchObject([whole]);
  });

  it("keeps the newer of two edits, wherever the app was killed while it took over the older one", async () => {
    const [first, second] = [await startAs(ANNA), await startAs(ANNA)];
    await first.edit({ bio: "旧" });
    await first.pushDomain("profile");
    await second.edit({ height: 181 });
    const disks = new Map<string, Disk>();
    const { store } = second.hardware.storage;
    // The real writers are kept aside, since the wrappers below have to call them.
    const { setItem, multiSet } = store;
    // Keyed by the disk's whole content, so that writes which change nothing add no second entry.
    // The disk is cloned because the app goes on writing to it.
    const keep = () =>
      disks.set(JSON.stringify([...second.disk].map(([, texts]) => [...texts])), structuredClone(second.disk));
    // The copy is taken after the write and before the app's own await goes on, so each entry is a
    // state in which a kill could have left the phone.
    store.setItem = (...text) => setItem(...text).then(() => void keep());
    store.multiSet = (pairs) => multiSet(pairs).then(() => void keep());
    await second.pullBootstrap();
    // The phone lives on and sends its edit a moment later: of that, a server set back to now would know nothing.
    const [killedOn, kept] = [[...disks.values()], server.store.list("domain")];
    // Guards the test itself: with too few states, no kill in the middle of the takeover would
    // have been tried.
    expect(killedOn.length).toBeGreaterThan(2);
    for (const disk of killedOn) {
      // Sets the server back before each restart, or the first disk's upload would hand height 181
      // to all the others.
      for (const { key, value } of kept) server.store.set("domain", key, value);
      await (await start(disk)).bootstrapSync();
      expect(copiesOf(server, "profile")).toMatchObject([{ bio: "旧", height: 181 }]);
    }
    for (const [index, disk] of killedOn.entries()) {
      // Now the server moves on instead: each killed disk comes back to a newer bio. It never
      // edited that field itself, so its older "旧" or missing bio must give way, while its unsent
      // height of 181 still counts.
      await first.edit({ bio: `新 ${index}` });
      await first.bootstrapSync();
      const killed = await start(disk);
      await killed.bootstrapSync();
      expect(copiesOf(server, "profile")).toMatchObject([{ bio: `新 ${index}`, height: 181 }]);
    }
  });

  it("knows what it sent while a pull was at work, though no answer came", async () => {
    const [first, second] = [await startAs(ANNA), await startAs(ANNA)];
    const write = (text: string) => () => [{ id: "a", text }];
    let pushing: Promise<unknown> | undefined;
    const diary = openDiary(first, async () => {
      // Passes by until "二" has been written, so that syncs of "一" don't start the crossing push.
      if (!diary.get().some(({ text }) => text === "二")) return;
      // Started at most once and not awaited here but after the pull. The 50 ms below keep the
      // takeover open while the push runs beside it.
      pushing ??= first.pushDomain("bedtime_story");
      await new Promise((resolve) => setTimeout(resolve, 50));
    });
    await diary.change(write("一"));
    await first.bootstrapSync();
    await diary.change(write("二"));
    const send = globalThis.fetch;
    const calling = vi.spyOn(globalThis, "fetch").mockImplementation(async (...call) => {
      const answer = await send(...call);
      // Thrown after the real call has returned: the server has stored the data, yet the phone
      // sees a failed push, as when the line drops before the answer.
      if (call[1]?.method === "PUT") throw new TypeError("offline");
      return answer;
    });
    await first.pullBootstrap();
    await pushing;
    calling.mockRestore();
    const other = openDiary(second);
    await second.bootstrapSync();
    // The second phone has taken over "二" and edits it to "三". If the first one still held "二" for
    // its own unsent change, it could put it over this newer text when it syncs to add "b".
    await other.change(write("三"));
    await second.bootstrapSync();
    await diary.change((list) => [...list, { id: "b", text: "b" }]);
    await first.bootstrapSync();
    expect(copiesOf(server, "bedtime_story")).toMatchObject([[{ text: "三" }, { text: "b" }]]);
  });

  it("knows what it sent after a pull was answered and before that was taken over, though no answer came", async () => {
    const phone = await startAs(ANNA);
    const diary = openDiary(phone);
    const write = (text: string) => diary.change(() => [{ id: "a", text }]);
    await write("一");
    await phone.bootstrapSync();
    const send = globalThis.fetch;
    const calling = vi.spyOn(globalThis, "fetch").mockImplementation(async (...call) => {
      const answer = await send(...call);
      if (call[1]?.method === "PUT") throw new TypeError("offline");
      // The pull's answer, with "一", is already fetched but not yet handed to the app. Meanwhile
      // "二" reaches the server through a push whose answer is lost, so the answer being returned
      // is older than what this phone has sent.
      await write("二");
      await phone.pushDomain("bedtime_story");
      return answer;
    });
    await phone.pullBootstrap();
    calling.mockRestore();
    // Back to the very text that the late answer held. Compared with that answer alone, nothing
    // seems changed, and the server's "二" would look like another phone's news; only the memory of
    // having sent it shows "一" to be the newer choice.
    await write("一");
    const again = await start(phone.disk);
    openDiary(again);
    await again.pullBootstrap();
    await again.bootstrapSync();
    expect(copiesOf(server, "bedtime_story")).toEqual([[{ id: "a", text: "一" }]]);
  });

  it("shows each phone its own photo, and none that was removed", async () => {
    const [first, second] = [await startAs(ANNA), await startAs(ANNA)];
    const picture = "https://velmo.test/uploads/a.png";
    await first.edit({ avatarUri: picture });
    await first.bootstrapSync();
    await second.bootstrapSync();

    first.hardware.disk.mount();
    const cached = `${first.hardware.disk.folder("cache")}picked.jpg`;
    await first.hardware.disk.write(cached, new Uint8Array([1, 2]));
    await first.edit({ avatarUri: cached });
    await first.bootstrapSync();
    await second.bootstrapSync();
    // Without the picked file the photo can be read only if the app has made its own copy, which
    // the next checks look for under documents.
    await first.hardware.disk.remove(cached);
    const { avatarUri = "" } = await first.loadUserProfile();
    expect(avatarUri).toMatch(/documents\/.+\.jpg$/);
    expect(first.hardware.disk.read(avatarUri)).toEqual(new Uint8Array([1, 2]));
    // A path on one phone means nothing on another, so the server and the second phone keep the
    // web address that was known before.
    expect([copiesOf(server, "profile")[0], await second.loadUserProfile()]).toMatchObject([
      { avatarUri: picture },
      { avatarUri: picture },
    ]);

    await first.edit({ avatarUri: undefined });
    await first.bootstrapSync();
    // An unrelated edit from a phone that had the picture until now: joining it must not carry the
    // removed address back to the account.
    await second.edit({ bio: "新" });
    await second.bootstrapSync();
    await first.bootstrapSync();
    for (const profile of [
      await first.loadUserProfile(),
      await second.loadUserProfile(),
      copiesOf(server, "profile")[0],
    ]) {
      // The key itself must be gone; one that is present with the value undefined would fail here.
      expect(profile).not.toHaveProperty("avatarUri");
    }
    // Removing the photo has to clear the app's own copy of the file too, not just the profile's
    // field.
    expect(first.hardware.disk.list(`${first.hardware.disk.folder("documents")}profile-photo/`)).toEqual([]);
  });
});

describe("a phone whose storage fails", () => {
  // One case makes reads fail, the other leaves cut-off JSON under the profile's key. In both, the
  // app has no usable profile although the person has one.
  it.each([
    ["can't be read", (app: App) => void Object.assign(app.hardware.storage.faults, { reads: true })],
    ["is damaged", (app: App) => app.hardware.storage.store.setItem("@velmo_user_profile", "{half")],
  ])("never sends an empty profile in place of one that %s", async (_name, damage) => {
    const phone = await startAs(ANNA);
    await phone.edit({ bio: "重要" });
    await phone.pushDomain("profile");
    // Left unsent, so that the restarted app has a reason to push the profile it cannot read.
    await phone.edit({ height: 181 });
    const again = await start(phone.disk);
    await damage(again);
    await again.pushAllDomains();
    await again.bootstrapSync();
    expect(copiesOf(server, "profile")).toMatchObject([{ bio: "重要" }]);
    // Matters to the first case, whose stored text is whole again once reads work. In the second
    // the text stays broken, and the bio has to come from the server.
    again.hardware.storage.faults.reads = false;
    await again.bootstrapSync();
    expect((await again.loadUserProfile()).bio).toBe("重要");
  });

  it.each(["seed_inventory", "night_act"])("has all seeds again after its %s was damaged", async (name) => {
    const phone = await startAs(ANNA);
    const { addSeedToInventory, completeNightActAndGainSeed } = await import("@/features/mind/seeds/bag");
    await addSeedToInventory("calm_seed", 2);
    await completeNightActAndGainSeed({ eventId: "E01", seedId: "seal_bottle" });
    await phone.pushAllDomains();
    const whole = copiesOf(server, "garden_seeds");
    expect(whole).toMatchObject([{ inventory: { calm_seed: 2, seal_bottle: 1 } }]);

    const again = await start(phone.disk);
    // Breaks one of two stored parts and leaves the other whole. The app must neither count the
    // remainder as the full bag nor send it over the server's 2 and 1.
    await again.kv.setItem(`@velmo_chapter7_${name}_v1`, "{half");
    await again.bootstrapSync();
    const { getGardenSeedsForSync } = await import("@/features/mind/seeds/bag");
    expect([await getGardenSeedsForSync()]).toEqual(whole);
    expect(copiesOf(server, "garden_seeds")).toEqual(whole);
  });

  it("neither sends what it can't store, nor takes the server's for removed because of that", async () => {
    const [first, second] = [await startAs(ANNA), await startAs(ANNA)];
    const [firstDiary, diary] = [openDiary(first), openDiary(second)];
    const dream = (id: string) => (list: Dream[]) => [...list, { id, text: id }];
    const sent = () => (copiesOf(server, "bedtime_story")[0] as Dream[]).map(({ id }) => id);
    await diary.change(dream("stored"));
    await second.bootstrapSync();
    const { store } = second.hardware.storage;
    const { setItem, multiSet } = store;
    // Throws for the diary's key and otherwise returns undefined, so that the ?? in the wrappers
    // goes on to the real write. Inside the async wrappers the throw becomes a rejected promise,
    // like a failed write.
    const refuseFor = (keys: string[]) => {
      if (keys.includes(LIST_KEY)) throw new Error("full");
    };
    store.setItem = async (key, text) => refuseFor([key]) ?? setItem(key, text);
    store.multiSet = async (pairs) => refuseFor(pairs.map(([key]) => key)) ?? multiSet(pairs);
    expect(await diary.change(dream("lost"))).toBe(false);
    await second.bootstrapSync();
    expect(sent()).toEqual(["stored"]);

    await first.bootstrapSync();
    await firstDiary.change(dream("theirs"));
    await first.bootstrapSync();
    // The second phone is told of "theirs" but can't store it. If it noted the server's list as
    // taken over all the same, the missing record would later look like one that was removed here.
    await second.pullBootstrap();
    const again = await start(second.disk);
    await openDiary(again).change(dream("more"));
    await again.bootstrapSync();
    expect(sent().sort()).toEqual(["more", "stored", "theirs"]);
  });

  it("keeps what was chosen once more, though it couldn't note what the server had of the first time", async () => {
    const phone = await startAs(ANNA);
    const diary = openDiary(phone);
    await phone.bootstrapSync();
    const { store } = phone.hardware.storage;
    const { setItem } = store;
    store.setItem = async (key, text) => {
      // Only the note of what was synced fails; the diary itself is still stored. After the
      // restart the disk therefore knows the last text, but not that "一" and "二" were both sent.
      if (key === "@velmo_sync_versions") throw new Error("full");
      return setItem(key, text);
    };
    for (const text of ["一", "二"]) {
      await diary.change(() => [{ id: "a", text }]);
      await phone.pushDomain("bedtime_story");
    }
    const again = await start(phone.disk);
    // The same text as the first push, and so the hardest case: it must count as a new choice and
    // not as a leftover older than the server's "二".
    await openDiary(again).change(() => [{ id: "a", text: "一" }]);
    await again.bootstrapSync();
    expect(copiesOf(server, "bedtime_story")).toEqual([[{ id: "a", text: "一" }]]);
  });

  it("says a withdrawal again to a server that holds an older word", async () => {
    const phone = await startAs(ANNA);
    await phone.updatePrivacyConsent({ cloudVoiceStt: true });
    await phone.bootstrapSync();
    const older = server.store.list<{ domain: string }>("domain");
    await phone.updatePrivacyConsent({ cloudVoiceStt: false });
    await phone.bootstrapSync();
    // Puts back the rows from before the withdrawal with a high number, so that the outdated yes
    // looks newer than what the phone last sent. The phone's no must win all the same.
    for (const { key, value } of older) server.store.set("domain", key, { ...value, version: 99 });
    await phone.bootstrapSync();
    await phone.bootstrapSync();
    expect(copiesOf(server, "privacy_consent")).toMatchObject([{ cloudVoiceStt: false }]);
  });

  it("goes on after a broken copy of one domain on the server, and leaves that domain as it is", async () => {
    const phone = await startAs(ANNA);
    await phone.edit({ nickname: "小夜" });
    await phone.pushAllDomains();
    const persona = { completedAt: "2026-05-01T00:00:00.000Z", nickname: "小夜" };
    for (const { key, value } of server.store.list<{ domain: string }>("domain")) {
      // Looks up a replacement by domain: a bare string where a profile belongs, a sound object
      // for persona, and undefined, hence no change, for the rest.
      const data = { profile: "broken", persona }[value.domain];
      if (data) server.store.set("domain", key, { ...value, data, version: 99 });
    }
    await phone.bootstrapSync();
    expect((await phone.loadUserProfile()).nickname).toBe("小夜");
    // Shows that the sync went on past the broken profile, since this persona could come only from
    // the server.
    expect(await phone.loadSleepPersona()).toMatchObject(persona);
  });

  // The second case holds a null and a record that has the right id but neither role nor text, so
  // matching by id alone would put a hollow message in place of the real one.
  it.each([
    ["nothing", null],
    ["damaged records", [null, { id: "said" }]],
  ])("keeps its conversation when the server has only %s of it, and sends it again", async (_name, data) => {
    const phone = await startAs(ANNA);
    await phone.updatePrivacyConsent({ cloudHealthSync: true });
    const { appendChatMessages, loadChatMessages } = await import("@/features/talk/chat/model/chatStore");
    const say = (id: string) => appendChatMessages({ id, role: "user", text: id });
    await say("said");
    await phone.pushDomain("chat_messages");
    for (const { key, value } of server.store.list<{ domain: string }>("domain", "user:")) {
      if (value.domain === "chat_messages") server.store.set("domain", key, { ...value, data, version: 99 });
    }
    await phone.bootstrapSync();
    await phone.bootstrapSync();
    expect(await loadChatMessages()).toMatchObject([{ id: "said" }]);
    await say("more");
    await phone.pushDomain("chat_messages");
    expect(copiesOf(server, "chat_messages")).toMatchObject([[{ id: "said" }, { id: "more" }]]);
  });
});

describe("several owners of one phone", () => {
  it.each([200, 503])("takes a guest's last changes along when carrying over answers %d", async (status) => {
    const phone = await start();
    await phone.ensureApiSession();
    await phone.bootstrapSync();
    await phone.edit({ nickname: "游客" });
    await phone.pushDomain("profile");
    // Not pushed, so the server's guest copy still says "游客" at login. Only the phone can supply
    // the newer name, whether the merge call succeeds or answers 503.
    await phone.edit({ nickname: "小夜" });
    if (status !== 200) server.faults.add({ on: "POST /auth/merge-guest", status });
    await phone.logIn(ANNA);
    expect((await phone.loadUserProfile()).nickname).toBe("小夜");
    // The prefix leaves out rows that don't belong to a signed-in user, so the name has to have
    // arrived in the account itself.
    expect(server.store.list("domain", "user:").map(({ value }) => value)).toContainEqual(
      expect.objectContaining({ domain: "profile", data: expect.objectContaining({ nickname: "小夜" }) }),
    );
  });

  it("does not send a guest's profile over the account's, though both have the same version", async () => {
    const first = await startAs(ANNA);
    await first.edit({ bio: "账号" });
    await first.pushDomain("profile");
    const second = await start();
    await second.ensureApiSession();
    await second.edit({ bio: "游客" });
    await second.pushDomain("profile");
    // Makes the pull fail during login, so the phone enters the account while it still holds the
    // guest's profile. Both profiles were pushed once, so their equal numbers can't tell whose is
    // whose.
    server.faults.add({ on: "GET /sync/bootstrap", status: 503 });
    await second.logIn(ANNA);
    server.faults.clear();
    await second.bootstrapSync();
    expect((await second.loadUserProfile()).bio).toBe("账号");
    // Asks for one matching entry among several, as a copy of the guest's may still lie on the
    // server beside it.
    expect(copiesOf(server, "profile")).toContainEqual(expect.objectContaining({ bio: "账号" }));
  });

  it.each([
    ["push", "PUT /sync/profile"],
    ["pull", "GET /sync/bootstrap"],
  ])("leaves nothing of the first user to the second, not even from a %s that was under way", async (kind, on) => {
    const phone = await startAs(ANNA);
    await phone.edit({ nickname: "小夜" });
    await phone.pushDomain("profile");
    await phone.edit({ bio: "小夜的秘密" });
    server.faults.add({ on, times: 1, delayMs: 100 });
    // Not awaited yet: the answer comes 100 ms late and is meant to arrive while the first user
    // logs out and the second logs in.
    const slow = kind === "push" ? phone.pushDomain("profile") : phone.pullBootstrap();
    await phone.logoutAccount();
    await phone.logIn(BEN);
    await slow;
    await phone.pushAllDomains();
    expect((await phone.loadUserProfile()).nickname).toBe("Velmo用户");
    // Searches everything stored on the disk, not just the profile. The unsent bio contains the
    // same name, so it is covered too.
    expect(JSON.stringify([...phone.disk.values()].map((texts) => [...texts]))).not.toContain("小夜");
  });

  it("does not let the second in while the first one's data can't be removed", async () => {
    const phone = await startAs(ANNA);
    await phone.logoutAccount();
    // Fails only after the logout, so it is the login that meets a disk it cannot clear. It has to
    // refuse with a message instead of opening the account on top of the old data.
    phone.hardware.storage.faults.writes = true;
    expect(await phone.logIn(BEN)).toEqual({ ok: false, message: "登录失败" });
    phone.hardware.storage.faults.writes = false;
    expect((await phone.logIn(BEN)).ok).toBe(true);
  });

  it("brings nothing back to a guest who deleted everything", async () => {
    const phone = await start();
    await phone.ensureApiSession();
    await phone.edit({ nickname: "小夜" });
    await phone.pushDomain("profile");
    expect((await phone.deleteAccount()).ok).toBe(true);
    // Gives the phone a guest session again after the deletion, so that the sync has a server to
    // ask and could bring the old name back.
    await phone.refreshGuestApiSession();
    await phone.bootstrapSync();
    expect((await phone.loadUserProfile()).nickname).toBe("Velmo用户");
  });
});
