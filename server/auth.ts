import { randomInt, randomUUID } from "node:crypto";
import { type Answer, type Call, refuse, route, textOf } from "./http";
import { copyDomainsToUser, readDomain } from "./sync";
import { issueToken } from "./tokens";

export interface User {
  id: string;
  phone?: string;
  username?: string;
  nickname: string;
  createdAt: string;
  banned?: boolean;
  deleted?: boolean;
}

interface SentCode {
  code: string;
  sentAt: number;
  attempts: number;
}

const CODE_LIFE_MS = 5 * 60_000;
const RESEND_SECONDS = 60;
const MOST_ATTEMPTS = 5;
const isPhone = (text: string) => /^1[3-9]\d{9}$/.test(text);

/** Codes are printed instead of sent. With a fixed code, tests and people need not read them. */
export const settings = { fixedCode: "" };

function sendCode({ body, store }: Call): Answer {
  const phone = textOf(body.phone);
  if (!isPhone(phone)) return refuse(400, "invalid_phone", "请输入有效的中国大陆手机号");
  const last = store.get<SentCode>("sms", phone);
  if (last && !settings.fixedCode && Date.now() - last.sentAt < RESEND_SECONDS * 1000) {
    return refuse(429, "too_many_requests", "发送过于频繁，请稍后再试");
  }
  const code = settings.fixedCode || String(randomInt(100_000, 1_000_000));
  store.set("sms", phone, { code, sentAt: Date.now(), attempts: 0 } satisfies SentCode);
  console.log(`[sms] ${phone}: ${code}`);
  return { json: { ok: true, expiresIn: RESEND_SECONDS } };
}

/** Null when the code is right; it can be used once. */
function refuseCode({ body, store }: Call): Answer | null {
  const phone = textOf(body.phone);
  const sent = store.get<SentCode>("sms", phone);
  const isUsable = sent && Date.now() - sent.sentAt < CODE_LIFE_MS && sent.attempts < MOST_ATTEMPTS;
  if (!isUsable) return refuse(400, "code_expired", "验证码已过期，请重新获取");
  if (sent.code !== textOf(body.code)) {
    store.set("sms", phone, { ...sent, attempts: sent.attempts + 1 });
    return refuse(400, "code_wrong", "验证码错误");
  }
  store.remove("sms", phone);
  return null;
}

const findUser = ({ store }: Call, field: "phone" | "username", value: string): User | undefined =>
  store.list<User>("user").find(({ value: user }) => user[field] === value && !user.deleted)?.value;

function createUser({ store }: Call, fields: Partial<User>): User {
  const user: User = { id: randomUUID(), nickname: "", createdAt: new Date().toISOString(), ...fields };
  store.set("user", user.id, user);
  return user;
}

function welcome(call: Call, known: User | undefined, fields: Partial<User>): Answer {
  if (known?.banned) return refuse(403, "user_banned", "账号已被封禁");
  const user = known ?? createUser(call, fields);
  const token = issueToken(call.store, { sub: user.id, type: "user" });
  return { json: { token, subjectType: "user", isNewUser: !known } };
}

function login(call: Call): Answer {
  const username = textOf(call.body.username);
  const known = findUser(call, "username", username);
  // There are no passwords to check here: a name that nobody registered can't come in.
  return known ? welcome(call, known, {}) : refuse(401, "wrong_credentials", "用户名或密码错误");
}

function me(call: Call): Answer {
  const user = call.store.get<User>("user", call.subject?.sub ?? "");
  if (!user) return refuse(404, "not_found");
  const profile = readDomain(call.store, "user", user.id, "profile")?.data as
    | { nickname?: string; avatarUri?: string }
    | undefined;
  const avatarUrl = profile?.avatarUri?.startsWith("https://") ? profile.avatarUri : undefined;
  return {
    json: {
      profile: {
        userId: user.id,
        nickname: profile?.nickname || user.nickname,
        phone: user.phone ?? null,
        wechatBound: false,
        ...(avatarUrl && { avatarUrl }),
      },
    },
  };
}

function bindPhone(call: Call): Answer {
  const { store, body } = call;
  const user = store.get<User>("user", call.subject?.sub ?? "");
  const phone = textOf(body.phone);
  if (!user) return refuse(404, "not_found");
  const other = findUser(call, "phone", phone);
  const isTaken = other && other.id !== user.id;
  if (isTaken && body.confirmMerge !== true) {
    const { nickname, createdAt } = other;
    const phoneMasked = `${phone.slice(0, 3)}****${phone.slice(-4)}`;
    const sent = store.get<SentCode>("sms", phone);
    if (sent?.code !== textOf(body.code)) return refuseCode(call) ?? undefined;
    return refuse(409, "phone_taken", "该手机号已注册另一个账号", {
      otherAccount: { nickname, createdAt, phoneMasked },
    });
  }
  const refused = refuseCode(call);
  if (refused) return refused;
  if (isTaken) {
    copyDomainsToUser(store, { type: "user", sub: other.id }, user.id);
    store.set("user", other.id, { ...other, deleted: true });
    store.set("ended", other.id, true);
  }
  store.set("user", user.id, { ...user, phone });
  return { json: { status: isTaken ? "merged" : "bound", phone } };
}

function deleteAccount({ store, subject }: Call): Answer {
  const id = subject?.sub ?? "";
  for (const { key } of store.list("domain", `user:${id}:`)) store.remove("domain", key);
  store.remove("user", id);
  store.set("ended", id, true);
  return { json: { ok: true } };
}

export const authRoutes = [
  route("POST", "/auth/guest", "none", ({ store, body }) => {
    const deviceId = textOf(body.deviceId);
    if (!deviceId) return refuse(400, "invalid_device");
    const sub = store.get<string>("device", deviceId) ?? randomUUID();
    store.set("device", deviceId, sub);
    return { json: { token: issueToken(store, { sub, type: "guest" }), subjectType: "guest" } };
  }),
  route("POST", "/auth/sms/send", "none", sendCode),
  route("POST", "/auth/sms/login", "none", (call) => {
    const phone = textOf(call.body.phone);
    return refuseCode(call) ?? welcome(call, findUser(call, "phone", phone), { phone });
  }),
  route("POST", "/auth/login", "none", login),
  route("POST", "/auth/wechat/login", "none", () => refuse(501, "wechat_not_configured", "微信登录暂未开通")),
  route("POST", "/auth/merge-guest", "user", ({ store, body, subject, params: _ }) => {
    const guest = textOf(body.guestToken).split(".")[1] ?? "";
    const { sub, type } = JSON.parse(Buffer.from(guest, "base64url").toString() || "{}");
    if (type === "guest" && subject) copyDomainsToUser(store, { type, sub }, subject.sub);
    return { json: { ok: true } };
  }),
  route("GET", "/auth/me", "user", me),
  route("POST", "/auth/phone/bind", "user", bindPhone),
  route("POST", "/auth/account/delete", "user", deleteAccount),
  route("POST", "/push/register", "any", ({ store, subject, body }) => {
    store.set("push", `${subject?.type}:${subject?.sub}:${textOf(body.token)}`, body);
    return { json: { ok: true } };
  }),
  route("POST", "/push/unregister", "any", ({ store, subject, body }) => {
    store.remove("push", `${subject?.type}:${subject?.sub}:${textOf(body.token)}`);
    return { json: { ok: true } };
  }),
];
