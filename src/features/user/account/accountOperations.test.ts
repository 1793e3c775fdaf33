import { json, startPhone, type TestPhone, tokenOf } from "@tests/kits/accountPhone";
import { describe, expect, it, vi } from "vitest";

vi.spyOn(console, "warn").mockImplementation(() => {});

async function startAs(hooks: Parameters<typeof startPhone>[0] = {}, secondsLeft?: number) {
  const phone = await startPhone(hooks);
  await phone.storeSession(tokenOf("user", "a", secondsLeft), "user");
  await phone.rememberLastUserId("a");
  return phone;
}

describe("deleting the account", () => {
  const DELETE = "POST /auth/account/delete";

  it.each([
    ["gone", () => new Response(null, { status: 204 }), true, "账号已注销，云端与本机数据已按隐私政策处理"],
    ["gone, the phone not empty", () => json({ ok: true }), false, "账号已注销，本机数据清理待重试"],
    ["banned", () => json({ error: "user_banned" }, 403), true, "账号已不可用，本机数据已清除"],
    [
      "banned, the phone not empty",
      () => json({ error: "user_banned" }, 403),
      false,
      "账号已不可用，本机数据清理待重试",
    ],
  ])("ends in nobody when it is %s", async (_name, answer, isReset, message) => {
    const phone = await startAs({ resetLocalAccountData: async () => isReset });
    phone.scripts[DELETE] = answer;
    expect(await phone.deleteAccount()).toEqual({ ok: true, message });
    expect(await phone.owners()).toEqual([null, undefined, isReset ? null : "a"]);
    expect(await phone.getAccountEntryMode()).toBe("pending");
    expect(phone.disk.get("velmo-kv")?.get("vl_deleted_owners_v1")).toBe('["user:a"]');
  });

  it.each([
    ["the server refuses", () => json({}, 500), "注销失败，请稍后重试或联系客服"],
    ["there is no network", () => Promise.reject(new TypeError()), "网络异常，请检查网络后重试"],
    ["a hotel's page answers", () => new Response("<html>"), "网络异常，请检查网络后重试"],
  ])("changes nothing when %s", async (_name, answer, message) => {
    const phone = await startAs();
    phone.scripts[DELETE] = answer;
    expect(await phone.deleteAccount()).toEqual({ ok: false, message });
    expect((await phone.owners())[0]).toBe("user:a");
  });

  it("never claims to be done without a session for it", async () => {
    const phone = await startAs();
    phone.scripts[DELETE] = () => json({ error: "unauthorized" }, 401);
    const refusal = { ok: false, message: "登录已过期，请重新登录后再注销账号" };
    expect([await phone.deleteAccount(), await phone.deleteAccount()]).toEqual([refusal, refusal]);
    expect(phone.calls()).toEqual([DELETE]);
  });

  it("is done when the server has done it, though a full phone can't follow", async () => {
    const phone = await startAs();
    phone.scripts[DELETE] = () => json({ ok: true });
    for (const { faults } of [phone.hardware.storage, phone.hardware.secure]) faults.writes = true;
    expect(await phone.deleteAccount()).toEqual({ ok: true, message: "账号已注销，本机数据清理待重试" });
  });

  it("is a matter of the phone alone for a guest", async () => {
    const phone = await startPhone();
    await phone.ensureApiSession();
    expect((await phone.deleteAccount()).message).toBe("账号已注销，云端与本机数据已按隐私政策处理");
    expect(phone.calls()).toEqual(["POST /auth/guest"]);
  });
});

it.each<[string, "user" | "guest", (phone: TestPhone) => Promise<unknown>, boolean]>([
  ["a user who deleted his account", "user", (phone) => phone.deleteAccount(), true],
  ["a guest who deleted his data", "guest", (phone) => phone.deleteAccount(), true],
  ["a user whose data made room", "user", (phone) => phone.logoutAccount().then(phone.enterGuestMode), true],
  ["a guest whose session ended", "guest", (phone) => phone.clearApiSession(), false],
])("lets the next guest begin anew after %s: %s", async (_name, type, leave, isNew) => {
  const phone = await startPhone();
  const former = await phone.getOrCreateDeviceId();
  await phone.storeSession(tokenOf(type, "a"), type);
  phone.scripts["POST /auth/account/delete"] = () => json({ ok: true });
  await leave(phone);
  await phone.ensureApiSession();
  const { body } = phone.sent.find(({ call }) => call === "POST /auth/guest") ?? {};
  expect((body as { deviceId: string }).deviceId !== former).toBe(isNew);
});

describe("a session refused after a deletion that failed", () => {
  const CALL = { path: "/x", access: "user" } as const;

  it.each<[string, Response, ((phone: TestPhone) => Promise<unknown>) | undefined, boolean]>([
    ["is no deletion once the server has said no", json({ error: "open_order" }, 409), undefined, false],
    ["is one when nobody knows", json({ error: "server_error" }, 500), undefined, true],
    ["is one when something on the way said no", new Response("<html>", { status: 403 }), undefined, true],
    ["is no deletion once the account has answered", json({}, 500), (phone) => phone.callServer(CALL), false],
    [
      "is one when only the page of a network has answered",
      json({}, 500),
      (phone) => {
        phone.scripts["GET /x"] = () => new Response("<html>");
        return phone.callServer(CALL);
      },
      true,
    ],
  ])("%s", async (_name, answer, goOn, isWiped) => {
    const resetLocalAccountData = vi.fn(async () => true);
    const phone = await startAs({ resetLocalAccountData });
    phone.scripts["POST /auth/account/delete"] = () => answer;
    phone.scripts["GET /x"] = () => json({});
    expect(await phone.deleteAccount()).toMatchObject({ ok: false });
    await goOn?.(phone);
    phone.scripts["GET /x"] = () => json({ error: "unauthorized" }, 401);
    await phone.callServer(CALL);
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(resetLocalAccountData).toHaveBeenCalledTimes(isWiped ? 1 : 0);
  });

  it("is one though a call from before it was answered late", async () => {
    const resetLocalAccountData = vi.fn(async () => true);
    const phone = await startAs({ resetLocalAccountData });
    phone.scripts["POST /auth/account/delete"] = () => Promise.reject(new TypeError());
    let answerEarly: (answer: Response) => void = () => {};
    phone.scripts["GET /x"] = () => new Promise((resolve) => (answerEarly = resolve));
    const call = phone.callServer(CALL);
    await vi.waitFor(() => expect(phone.sent).toHaveLength(1));
    await phone.deleteAccount();
    answerEarly(json({}));
    expect(await call).toMatchObject({ ok: true });
    phone.scripts["GET /x"] = () => json({ error: "unauthorized" }, 401);
    await phone.callServer(CALL);
    await vi.waitFor(() => expect(resetLocalAccountData).toHaveBeenCalled());
  });
});

describe("binding a phone number", () => {
  const taken = { error: "phone_taken", otherAccount: { nickname: "夜", phoneMasked: "138****8000" } };

  it.each([
    [200, {}, { ok: true, status: "bound", phone: "" }],
    [200, undefined, { ok: true, status: "bound", phone: "" }],
    [409, taken, { ok: false, ...taken, needsMerge: true, message: "该手机号已注册另一个账号" }],
    [409, { error: "phone_taken" }, { ok: false, error: "phone_taken", message: "绑定失败" }],
    [400, { error: "code_wrong", message: "验证码错误" }, { ok: false, error: "code_wrong", message: "验证码错误" }],
    [403, { error: "user_banned" }, { ok: false, message: "账号已被封禁，请联系客服" }],
  ])("answers after %d %o", async (status, body, expected) => {
    const phone = await startAs();
    phone.scripts["POST /auth/phone/bind"] = () => json(body, status);
    expect(await phone.bindLoggedInPhone("13800138000", "246810")).toEqual(expected);
  });

  it("sends everything before two accounts become one, and fetches what they have together", async () => {
    const order: string[] = [];
    const phone = await startAs({
      pushAllDomains: async () => void order.push("push"),
      pullBootstrap: async () => order.push("pull") > 0,
    });
    phone.scripts["POST /auth/phone/bind"] = ({ body }) =>
      json({ status: "merged", phone: order.push(JSON.stringify(body)) });
    phone.scripts["GET /auth/me"] = () => json({}, order.push("me") && 500);
    await phone.bindLoggedInPhone("13800138000", "246810", true);
    expect(order).toEqual(["push", '{"phone":"13800138000","code":"246810","confirmMerge":true}', "me", "pull"]);
  });

  it("asks for a login first", async () => {
    const phone = await startPhone();
    await phone.ensureApiSession();
    expect(await phone.bindAccountPhone("13800138000", "246810")).toEqual({
      ok: false,
      message: "请先登录后再绑定手机号",
    });
  });
});
