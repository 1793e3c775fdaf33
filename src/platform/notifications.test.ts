import { beforeEach, expect, it, vi } from "vitest";

type Notifications = typeof import("./notifications");
let app: Notifications;
let phone: typeof import("@simulator/phone")["phone"];
const tea = { title: "睡前", body: "该放下手机了", data: { action: "squad" } };

beforeEach(async () => {
  vi.resetModules();
  [app, { phone }] = await Promise.all([import("./notifications"), import("@simulator/phone")]);
});

it("plans, replaces and cancels by id; one that repeats comes again", async () => {
  await app.planNotification({ ...tea, id: "evening", when: { hour: 21, minute: 30 } });
  await app.planNotification({ ...tea, id: "evening", when: { hour: 22, minute: 0 } });
  const once = await app.planNotification({ ...tea, when: { inSeconds: 2 } });
  expect(await app.listPlannedNotifications()).toEqual(["evening", once]);
  phone.notifications.fire("evening");
  phone.notifications.fire(once);
  expect(await app.listPlannedNotifications()).toEqual(["evening"]);
  expect((await app.listShownNotifications()).map(({ id }) => id)).toEqual([once, "evening"]);
  await app.cancelNotification("evening");
  await app.dismissNotification("evening");
  expect(await app.listPlannedNotifications()).toEqual([]);
  expect(await app.listShownNotifications()).toMatchObject([{ id: once, body: "该放下手机了" }]);
});

it("tells the open app of each that comes, and every listener of a tap, also of one that came before", async () => {
  const [came, early, late] = [vi.fn(), vi.fn(), vi.fn()];
  app.subscribeNotifications(came);
  app.subscribeNotificationTaps(early);
  phone.appState.set("background");
  await app.planNotification({ ...tea, id: "first" });
  expect(came).not.toHaveBeenCalled();
  phone.appState.set("active");
  await app.planNotification({ ...tea, id: "second" });
  expect(came).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: "second" }));

  phone.notifications.tap("first");
  app.subscribeNotificationTaps(late);
  expect(early).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: "first", data: tea.data }));
  expect(app.lastNotificationTap()).toMatchObject({ id: "first" });
  app.forgetNotificationTap();
  expect(app.lastNotificationTap()).toBeNull();
});

it("asks the user once", async () => {
  Object.assign(phone.notifications, { permission: "askable", isWelcome: false });
  expect(await app.askForNotifications()).toBe(false);
  phone.notifications.isWelcome = true;
  expect(await app.askForNotifications()).toBe(false);
  expect(await app.readNotificationPermission()).toBe("refused");
});
