// @vitest-environment jsdom
import { type RunningServer, startServer } from "@server/app";
import { act, cleanup, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { JOIN, night } from "@tests/kits/cbtiNights";
import { openPhone, type Phone, wake } from "@tests/kits/cbtiPhone";
import { CODE } from "@tests/phones";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

// Errors are left out of the list on purpose of the list itself: `console.error` still reaches the
// output.
for (const level of ["warn", "info", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});

// Replaces the whole module, so `useSafeAreaInsets` is its one export here and `bottom` its one
// inset. A component that reads another inset gets undefined.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ bottom: 0 }) }));

let server: RunningServer;
let phone: Phone;
/**
 * Answers 503 on the programme's paths until `faults.clear()`. Other paths still work, so this is
 * a network that fails for the programme, not for the whole app.
 */
const offline = () => server.faults.add({ on: ".* /cbti/.*", status: 503 });

beforeEach(async () => {
  // Only `Date` is faked. Timers stay real, because `waitFor` and the `findBy` queries poll with
  // them and would hang on a stopped clock.
  vi.useFakeTimers({ toFake: ["Date"] });
  wake("06-01T21:00");
  server = await startServer({ fixedCode: CODE });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

/**
 * The card is imported at the call and not at the top, so it is loaded after `openPhone` has run.
 * `isAdult` defaults to null, which does not prevent the invitation; false does.
 */
async function showHome(isAdult: boolean | null = null) {
  const { CbtiHomeCard } = await import("./home/CbtiHomeCard");
  const nothing = () => {};
  render(
    <CbtiHomeCard
      isAdult={isAdult}
      {...{ onOpenJoin: nothing, onOpenDiary: nothing, onOpenQuestionnaire: nothing, onOpenManage: nothing }}
    />,
  );
}
/**
 * The query returns null for a missing button, so absence can be tested. `press` throws instead,
 * which makes a missing button fail at the click.
 */
const invitation = () => screen.queryByRole("button", { name: "了解一下" });
const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));

it("invites only who is surely in no plan, and not for a fortnight after he closed it or left", async () => {
  // The first look happens while the programme cannot be reached: not knowing whether there is a
  // plan must not be taken for having none.
  offline();
  phone = await openPhone(server);
  await showHome();
  expect(invitation()).toBeNull();
  server.faults.clear();
  await phone.refreshCbti();
  await waitFor(() => expect(invitation()).toBeTruthy());
  press("关闭邀请");
  await waitFor(() => expect(invitation()).toBeNull());
  cleanup();
  // Closed on 06-01, the invitation is still away after 13 days and back after 14, on 06-15.
  wake("06-14T21:00");
  await showHome();
  expect(invitation()).toBeNull();
  cleanup();
  wake("06-15T21:00");
  await showHome();
  expect(invitation()).toBeTruthy();
  cleanup();
  await showHome(false);
  expect(invitation()).toBeNull();
  cleanup();
  // Leaving starts a wait of its own: the invitation was visible again on this date and is gone
  // after the exit.
  await phone.joinCbti(JOIN);
  await phone.applyCbtiAction({ action: "exit", reason: "crisis" });
  await phone.refreshCbti();
  await showHome();
  expect(invitation()).toBeNull();
});

it("says after two weeks that the nights were too few, and finds the window in the latest two", async () => {
  phone = await openPhone(server);
  await phone.joinCbti(JOIN);
  await phone.answerBoth();
  // Three nights are fewer than the five needed, so by 06-14 no window can be set and the card
  // says so.
  await phone.live(2, 4, night("23:00", 120));
  wake("06-14T08:00");
  await phone.refreshCbti();
  await showHome();
  expect(screen.getByText(/^这两周算数的夜晚有 3 晚，满 5 晚才能往下走/)).toBeTruthy();
  expect(screen.getByRole("button", { name: "去计划管理" })).toBeTruthy();
  cleanup();
  // From 23:00 to 07:00 are 480 minutes, less 90 awake gives 390, and 390 minutes back from 07:00
  // is 00:30. The first three nights had 360 each; counted in, they would pull the mean down to
  // about 379.
  await phone.live(15, 19, night("23:00", 90));
  // 390 minutes asleep in the last five nights.
  expect(phone.window()).toEqual(["active", 390, "00:30"]);
  await showHome();
  expect(screen.queryByText(/^这两周/)).toBeNull();
});

it("shows a settlement until it is read, and what still waits for the network", async () => {
  phone = await openPhone(server);
  await phone.joinCbti(JOIN);
  await phone.answerBoth();
  await phone.live(2, 7, night("23:00", 120));
  // The connection goes before the night of the 8th is written, so exactly that entry waits. The
  // window is already known: 480 less 120 is 360 minutes, which counted back from 07:00 gives
  // 01:00.
  offline();
  await phone.live(8, 8, night("01:00", 10));
  await showHome();
  expect(screen.getByText("今晚最早 01:00 上床，07:00 起床。")).toBeTruthy();
  expect(screen.getByText("有 1 条记录等联网后同步")).toBeTruthy();
  // An entry that is still unsent counts as written, so the card does not ask for the night again.
  expect(screen.queryByRole("button", { name: "记昨晚" })).toBeNull();
  expect(screen.getByText(/^按你基线周平均睡着的时间定了第一个窗口/)).toBeTruthy();
  // Still offline here: the note must go away without an answer from the server.
  press("知道了");
  await waitFor(() => expect(screen.queryByText(/^按你基线周/)).toBeNull());
});

it("names a night that the server refused, with the way to it, until it is too late to write it", async () => {
  phone = await openPhone(server);
  await phone.joinCbti(JOIN);
  wake("06-02T08:00");
  // A 400 is a refusal and not a lost connection: saving rejects, and the card asks for a
  // correction instead of promising to send the entry later.
  server.faults.add({ on: "PUT /cbti/.*", status: 400, body: { error: "invalid_diary" } });
  await expect(phone.saveCbtiDiary("2026-06-02", night("23:00", 20))).rejects.toThrow("invalid_diary");
  await showHome();
  expect(screen.getByText("有 1 条记录未能同步，请核对记录后重新保存。")).toBeTruthy();
  expect(screen.getByRole("button", { name: "记昨晚" })).toBeTruthy();
  cleanup();
  // The fault is still in place, so nothing was saved meanwhile. The note disappears because on
  // 06-05 the night of 06-02 lies too far back to be written again.
  wake("06-05T08:00");
  await showHome();
  expect(screen.queryByText(/未能同步/)).toBeNull();
});

// A night bears the date of the morning it ends on. At 00:10 on 06-05 last night is therefore
// still 06-04, and at 07:05 it is 06-05, with 06-04 as the night before.
it.each([
  ["06-05T00:10", false, "06-04", "昨晚", ""],
  ["06-05T07:05", false, "06-05", "昨晚", ""],
  ["06-05T07:05", true, "06-05", "昨晚", "（联网后同步）"],
  ["06-05T07:05", false, "06-04", "前晚", ""],
])("files a night told at %s (offline: %s) under %s", async (time, isOffline, nightDate, chip, end) => {
  phone = await openPhone(server);
  await phone.joinCbti(JOIN);
  await phone.live(2, 3, night("23:00", 20));
  wake(time);
  await phone.refreshCbti();
  if (isOffline) offline();
  const { default: CbtiDiarySheet } = await import("./diary/CbtiDiarySheet");
  const onSaved = vi.fn();
  render(<CbtiDiarySheet visible onClose={() => {}} onSaved={onSaved} />);
  // The same word can stand under several questions, so `place` picks one of them: `没有` is pressed
  // at 0 for waking in the night and at 1 for waking too early.
  const choose = (name: string, place = 0) => fireEvent.click(screen.getAllByText(name)[place]!);
  choose(chip);
  expect(screen.getByText("还没填：入睡、夜醒、早醒、困倦")).toBeTruthy();
  choose("很快");
  choose("没有", 0);
  choose("没有", 1);
  choose("有点");
  choose("记好了");
  await waitFor(() => expect(onSaved).toHaveBeenCalled());
  // The bed time was never touched and is saved as 23:00, like the nights before. The form fills
  // it in, and so does not list it as missing.
  expect(phone.diary()).toEqual({ "06-02": "23:00", "06-03": "23:00", [nightDate]: "23:00" });
  const { getSleepNight } = await import("@/features/nights/sleep/nightStore");
  // Saving also writes the night into the general sleep store, even offline. With no trouble
  // reported the whole 480 minutes count as sleep.
  expect(getSleepNight(`2026-${nightDate}`)).toMatchObject({ durationMinutes: 480, primarySource: "user_self_report" });
  const { getEnergyAccount } = await import("@/features/user/energy/energyStore");
  const { keepStreak } = await import("@/features/play/tasks");
  if (chip === "昨晚") await waitFor(() => expect(getEnergyAccount().streakDays).toBe(1));
  // Run by hand to settle both outcomes: for last night a second count must leave the streak at 1,
  // and for the older night it must still be 0, not merely not counted yet.
  await keepStreak();
  expect(getEnergyAccount().streakDays).toBe(chip === "昨晚" ? 1 : 0);
  const [message] = onSaved.mock.calls[0] as [string];
  expect(message).toContain(`${chip === "昨晚" ? "昨晚" : "06-04 那晚"}在床 8 小时`);
  // The `$` matters in the online cases, where `end` is empty: it fails if the remark about
  // syncing later is added.
  expect(message).toMatch(new RegExp(`这周照常记就好。${end}$`));
});

it.each([
  ["begins anew where it was left as it was", false, "06-06"],
  ["keeps what was half written under its own date", true, "06-05"],
])("finds the diary open on the next morning, and %s", async (_name, isTouched, nightDate) => {
  phone = await openPhone(server);
  await phone.joinCbti(JOIN);
  await phone.live(2, 4, night("23:00", 20));
  wake("06-05T07:05");
  const { default: CbtiDiarySheet } = await import("./diary/CbtiDiarySheet");
  const onSaved = vi.fn();
  render(<CbtiDiarySheet visible onClose={() => {}} onSaved={onSaved} />);
  const choose = (name: string, place = 0) => fireEvent.click(screen.getAllByText(name)[place]!);
  if (isTouched) choose("很快");
  wake("06-06T07:05");
  const { phone: hardware } = await import("@simulator/phone");
  // Moving the date sends no event. Coming back to the foreground is the signal by which the open
  // sheet learns of the new day.
  act(() => hardware.appState.set("active"));
  // Skips text inside buttons, since a chip can bear the same words. What must match is the
  // sheet's own statement of its night.
  expect(screen.getByText(isTouched ? "06-05 那晚" : "昨晚", { ignore: "[role=button] *" })).toBeTruthy();
  if (!isTouched) choose("很快");
  choose("没有", 0);
  choose("没有", 1);
  choose("有点");
  choose("记好了");
  await waitFor(() => expect(onSaved).toHaveBeenCalled());
  // One date is filled and the other stays empty: a touched form goes to 06-05 and leaves 06-06
  // open, an untouched one the reverse.
  expect(phone.diary()).toEqual({ "06-02": "23:00", "06-03": "23:00", "06-04": "23:00", [nightDate]: "23:00" });
});

it("still has the answers of who closed the diary by mistake, until they are saved", async () => {
  phone = await openPhone(server);
  await phone.joinCbti(JOIN);
  await phone.live(2, 4, night("23:00", 20));
  wake("06-05T07:05");
  const { default: CbtiDiarySheet } = await import("./diary/CbtiDiarySheet");
  const sheet = (visible: boolean) => <CbtiDiarySheet visible={visible} onClose={() => {}} />;
  const { rerender } = render(sheet(true));
  // The sheet stays mounted and is merely hidden and shown, as when a user closes it and comes
  // back.
  const openAgain = () => {
    rerender(sheet(false));
    rerender(sheet(true));
  };
  fireEvent.click(screen.getByText("很快"));
  openAgain();
  expect(screen.getByText("还没填：夜醒、早醒、困倦")).toBeTruthy();
  // Saved past the sheet with another bed time. On the next opening the stored 23:30 must win over
  // the half-written draft.
  await phone.saveCbtiDiary("2026-06-05", night("23:30", 20));
  openAgain();
  expect(screen.queryByText(/^还没填/)).toBeNull();
  expect(screen.getByText("23:30")).toBeTruthy();
});

it("shows a night that is too long ago, and asks nothing of it", async () => {
  phone = await openPhone(server);
  await phone.joinCbti(JOIN);
  await phone.live(2, 6, night("23:00", 20));
  const { default: CbtiDiarySheet } = await import("./diary/CbtiDiarySheet");
  // Four nights back from 06-06 the entry can be read but not changed, so its bed time is shown
  // without a button to save.
  render(<CbtiDiarySheet visible nightDate="2026-06-02" onClose={() => {}} />);
  expect(await screen.findByText("只能补记计划开始后的前 2 晚。")).toBeTruthy();
  expect(screen.getByText("23:00")).toBeTruthy();
  expect(screen.queryByRole("button", { name: "记好了" })).toBeNull();
});

it("keeps the answers that could not be sent, and goes on until both questionnaires are done", async () => {
  phone = await openPhone(server);
  await phone.joinCbti(JOIN);
  const { default: CbtiQuestionnaireSheet } = await import("./questionnaire/CbtiQuestionnaireSheet");
  render(<CbtiQuestionnaireSheet visible phase="baseline" onClose={() => {}} />);
  const answerAll = (text: string) => {
    for (const chip of screen.getAllByText(text)) fireEvent.click(chip);
  };
  answerAll("重");
  offline();
  fireEvent.click(screen.getByText("下一份"));
  expect(await screen.findByText(/^(没能提交|网络不太好)/)).toBeTruthy();
  server.faults.clear();
  // Presses again while the button is there, then `getByText` throws until the second
  // questionnaire has come, which makes `waitFor` try once more. `queryAllByText` gives an empty
  // list when the button is gone, so the loop itself does not fail.
  await vi.waitFor(() => {
    for (const next of screen.queryAllByText("下一份")) fireEvent.click(next);
    screen.getByText("白天嗜睡");
  });
  // No answer was chosen again after the failed attempt, so a full score proves that they were
  // kept.
  expect(phone.getCbtiPlanSync()?.isiBaseline).toBe(21);
  answerAll("偶尔");
  fireEvent.click(screen.getByText("提交"));
  expect(await screen.findByText("接下来照常记日记，Velmo会按你的记录给出方式。")).toBeTruthy();
  expect(screen.getByText(/^基线周结束后/)).toBeTruthy();
  expect(phone.getCbtiPlanSync()).toMatchObject({ essBaseline: 8 });
});

it("brings the night's worries back by day, until they were looked at", async () => {
  phone = await openPhone(server);
  await phone.joinCbti(JOIN);
  wake("06-03T02:00");
  await phone.addWorry("明天的汇报", "2026-06-03");
  await showHome();
  const question = () => screen.queryByText("昨晚记下的担心，要不要现在看看？");
  // Refreshed before looking, so the question is missing because of the hour and not because the
  // data had yet to arrive.
  await phone.refreshCbti();
  expect(question()).toBeNull();
  cleanup();
  wake("06-03T08:00");
  await showHome();
  await waitFor(() => expect(question()).toBeTruthy());
  // The question comes without the worry's words; those appear after the user asks for them.
  expect(screen.queryByText("· 明天的汇报")).toBeNull();
  press("看看");
  expect(screen.getByText("· 明天的汇报")).toBeTruthy();
  press("看过了");
  await waitFor(async () => expect(await phone.unreviewedNightWorries()).toEqual([]));
  expect(question()).toBeNull();
});

it("says whose nights count: the diary's, until the bed's are proved", async () => {
  phone = await openPhone(server);
  const { callServer } = await import("@/features/user/account/serverCall");
  const body = { sn: "SN000001", productKey: "qel_ib" };
  // The bed is bound to the account first, under the same serial number and product key that the
  // plan then names as its device.
  await callServer({ method: "POST", path: "/iot/devices/bind", body, access: "user" });
  await phone.joinCbti({ ...JOIN, devices: [{ kind: "qel_ib", id: "SN000001" }] });
  await phone.live(2, 3, night("23:00", 20));
  const { default: CbtiManageSheet } = await import("./manage/CbtiManageSheet");
  render(<CbtiManageSheet visible onClose={() => {}} />);
  const usesDiary = () => screen.queryByText("设备的记录还不能计入计划，现在用的是你记录的日记。") !== null;
  expect([usesDiary(), screen.queryByText("计划采用的设备") !== null]).toEqual([true, true]);
  // Puts the proof straight into the server's store. The phone learns of it with the next refresh,
  // which runs inside `act` because the sheet is mounted and renders anew.
  server.store.set("cbtiProof", "SN000001", { since: "", capabilities: ["settlementSummary"] });
  wake("06-04T08:00");
  await act(() => phone.refreshCbti());
  await waitFor(() => expect(usesDiary()).toBe(false));
});
