/*
 * Checks what becomes of a user's data when phones, users and connections change. The three
 * journeys run against the test server in world, whose store and faults they read and set
 * directly. What a phone keeps is read from its IndexedDB by stored, and what has reached the
 * server is awaited by hasArrived. Looking at both sides tells data that is only shown from data
 * that is really kept or sent.
 */
import { expect, vi } from "vitest";
import type { World } from "./harness";
import { journey } from "./journey";
import {
  acceptLegal,
  agree,
  answerQuestionnaire,
  draftOf,
  enterAsGuest,
  enterNumber,
  logIn,
  openTab,
  press,
} from "./steps";

const ANNA = "13800138000";
const BEN = "13900139000";

/** Everything that the phone keeps, secrets included. */
const stored = (): Promise<string> =>
  new Promise((resolve) => {
    // Runs inside the page, so it can use nothing from this file and names its databases itself.
    // The two answer in either order, and the promise is fulfilled when both texts are there.
    const texts: string[] = [];
    const names = ["velmo-kv", "velmo-secure"];
    for (const name of names) {
      indexedDB.open(name).onsuccess = (event) => {
        const db = (event.target as IDBOpenDBRequest).result;
        const all = db.transaction("texts").objectStore("texts").getAll();
        all.onsuccess = () => {
          texts.push(JSON.stringify(all.result));
          if (texts.length === names.length) resolve(texts.join());
        };
      };
    }
  });

/** Waits until the server holds a profile with this name. */
const hasArrived = (world: World, nickname: string) =>
  vi.waitUntil(() => JSON.stringify(world.server.store.list("domain")).includes(`"nickname":"${nickname}"`), {
    timeout: 20_000,
  });

journey("finds a user's profile again on a second phone, and nothing of it under the next user", async (world) => {
  const first = await world.newPhone();
  await acceptLegal(first.page);
  await logIn(first.page, ANNA);
  await answerQuestionnaire(first.page, "小夜");
  await first.page.getByText("，小夜").waitFor();
  // The second phone can only get the profile from the server, so it must not log in before the
  // profile has arrived there.
  await hasArrived(world, "小夜");

  const second = await world.newPhone();
  await acceptLegal(second.page);
  await logIn(second.page, ANNA);
  await second.page.getByText("，小夜").waitFor();

  await openTab(second.page, "Velmo");
  // An unsent draft, left behind on purpose: the next user must not find it at the end.
  await draftOf(second.page).fill("其实我");
  await openTab(second.page, "首页");
  await press(second.page, "打开个人设置");
  await press(second.page, "账号与同步");
  await press(second.page, "退出登录");
  // The page's own button has the same name, so the one that confirms is looked for in the alert.
  await second.page.getByRole("alertdialog").getByRole("button", { name: "退出登录" }).click();
  // Neither a slip of the finger nor a wrong number costs her anything.
  await logIn(second.page, BEN);
  await press(second.page, "取消");
  await press(second.page, "暂不登录，先体验");
  await press(second.page, "取消");
  // Both ways were cancelled, the other number and going on as a guest, so the first user's data
  // must still be there.
  expect(await second.page.evaluate(stored)).toContain("小夜");
  await enterNumber(second.page, BEN);
  await press(second.page, "删除并继续");
  await second.page.getByText("我想更懂你一点点").waitFor();
  // Looks into both databases, since an empty screen alone wouldn't prove that the name is gone.
  expect(await second.page.evaluate(stored)).not.toContain("小夜");
  await press(second.page, "稍后再说");
  await openTab(second.page, "Velmo");
  expect(await draftOf(second.page).inputValue()).toBe("");
});

journey("keeps what was changed offline through a restart, and sends it later", async (world) => {
  const { page, restart } = await world.newPhone();
  await acceptLegal(page);
  await logIn(page, ANNA);
  await page.getByText("我想更懂你一点点").waitFor();
  // From here every request fails with 503, so the answers can be kept on the phone only.
  world.server.faults.add({ on: ".*", status: 503 });
  await answerQuestionnaire(page, "远山");
  // Restarted while the server still fails: the name that shows afterwards can only come from the
  // phone.
  await restart();
  await page.getByText("，远山").waitFor();
  world.server.faults.clear();
  await restart();
  await page.getByText("，远山").waitFor();
  // The name on the screen would also show without the server, so its own store is asked whether
  // the profile was sent.
  await hasArrived(world, "远山");
});

journey("shows the login at once when the user is banned, and to a guest who asks for it", async (world) => {
  const { page } = await world.newPhone();
  await acceptLegal(page);
  await enterAsGuest(page);
  await press(page, "稍后再说");
  await openTab(page, "Velmo");
  await openTab(page, "首页");
  await press(page, "打开个人设置");
  await press(page, "账号与同步");
  await press(page, "登录或注册");
  await logIn(page, ANNA);
  await page.getByText("我想更懂你一点点").waitFor();
  // He still reads the last page when it comes.
  const body = { error: "user_banned", message: "账号已被封禁" };
  // Set before the questionnaire is answered, so the ban meets a PUT that follows from the
  // answers. It comes three seconds late, while the app is already going on.
  world.server.faults.add({ on: "PUT .*", status: 403, delayMs: 3000, body });
  await answerQuestionnaire(page, "小夜");
  await page.getByText("登录或注册").waitFor();
  // The login has to be usable as well as visible, so its consent is given too.
  await agree(page);
});
