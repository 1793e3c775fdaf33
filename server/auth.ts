/*
 * Signs people in by phone code, password or guest device, and binds or merges the accounts behind
 * them. A sent code lies in the store under "sms" and the phone number: sendCode writes it,
 * refuseCode checks it and counts the misses, and the handler that accepts it removes it. Both
 * user sign-ins end in welcome, which turns away a banned user and issues the token. A merge first
 * hands synced domains, expert requests and orders to the user who stays, and only then clears
 * what led to the old id.
 */
import { randomInt, randomUUID } from "node:crypto";
import { moveExpertRequests } from "./experts";
import { type Answer, type Call, refuse, route, textOf } from "./http";
import { removeUser } from "./removeUser";
import { moveOrders } from "./shop";
import { copyDomainsToUser, readDomain } from "./sync";
import { issueToken, readToken } from "./tokens";
import { findUser, isPassword, saveUser, type User } from "./users";

export interface SentCode {
  code: string;
  sentAt: number;
  attempts: number;
}

/**
 * A code counts for five minutes (300,000 ms), but a new one may be asked for after 60 seconds.
 */
const CODE_LIFE_MS = 5 * 60_000;
const RESEND_SECONDS = 60;
const MOST_ATTEMPTS = 5;
const isPhone = (text: string) => /^1[3-9]\d{9}$/.test(text);

/** Codes are printed instead of sent. */
function sendCode({ body, store, fixedCode }: Call): Answer {
  const phone = textOf(body.phone);
  if (!isPhone(phone)) return refuse(400, "invalid_phone", "请输入有效的中国大陆手机号");
  const last = store.get<SentCode>("sms", phone);
  // A fixed code lifts the wait, so a run that uses one can ask again at once.
  if (last && !fixedCode && Date.now() - last.sentAt < RESEND_SECONDS * 1000) {
    return refuse(429, "too_many_requests", "发送过于频繁，请稍后再试");
  }
  // The upper bound is exclusive, so the number lies between 100000 and 999999 and has six digits
  // without padding.
  const code = fixedCode || String(randomInt(100_000, 1_000_000));
  // This replaces any earlier code for the phone: the old one stops working and the count of
  // misses starts at zero.
  store.set("sms", phone, { code, sentAt: Date.now(), attempts: 0 } satisfies SentCode);
  console.log(`[sms] ${phone}: ${code}`);
  return { json: { ok: true, expiresIn: RESEND_SECONDS } };
}

/** Nothing when the code is right. */
function refuseCode({ body, store }: Call): Answer {
  const phone = textOf(body.phone);
  const sent = store.get<SentCode>("sms", phone);
  // After five misses even the right code is refused, until a new one is sent.
  const isUsable = sent && Date.now() - sent.sentAt < CODE_LIFE_MS && sent.attempts < MOST_ATTEMPTS;
  if (!isUsable) return refuse(400, "code_expired", "验证码已过期，请重新获取");
  if (sent.code === textOf(body.code)) return undefined;
  // The time of sending is kept, so a wrong guess doesn't lengthen the code's life.
  store.set("sms", phone, { ...sent, attempts: sent.attempts + 1 });
  return refuse(400, "code_wrong", "验证码错误");
}

function welcome({ store }: Call, known: User | undefined, fields: Partial<User> = {}): Answer {
  if (known?.banned) return refuse(403, "user_banned", "账号已被封禁");
  // An unknown person gets an account here from the given fields, which is what isNewUser reports.
  const user = known ?? saveUser(store, fields);
  const token = issueToken(store, { sub: user.id, type: "user" });
  return { json: { token, subjectType: "user", isNewUser: !known } };
}

function logInByCode(call: Call): Answer {
  const refused = refuseCode(call);
  if (refused) return refused;
  const phone = textOf(call.body.phone);
  // The code works once. It is removed before the ban is checked, so a banned user spends it too.
  call.store.remove("sms", phone);
  return welcome(call, findUser(call.store, "phone", phone), { phone });
}

function logInByPassword(call: Call): Answer {
  const known = findUser(call.store, "username", textOf(call.body.username));
  const isRight = known && isPassword(known, textOf(call.body.password));
  // An unknown name and a wrong password get the same answer, so it doesn't tell which names
  // exist.
  return isRight ? welcome(call, known) : refuse(401, "wrong_credentials", "用户名或密码错误");
}

function openGuest({ store, body }: Call): Answer {
  const deviceId = textOf(body.deviceId);
  if (!deviceId) return refuse(400, "invalid_device");
  // The same device gets the same guest id again, and with it whatever is stored under that id.
  const sub = store.get<string>("device", deviceId) ?? randomUUID();
  store.set("device", deviceId, sub);
  return { json: { token: issueToken(store, { sub, type: "guest" }), subjectType: "guest" } };
}

function mergeGuest({ store, body, subject }: Call): Answer {
  const guest = readToken(store, textOf(body.guestToken));
  // A user's own token is refused here, since only an id of type guest may be emptied into an
  // account.
  if (!subject || guest?.type !== "guest") return refuse(400, "invalid_guest");
  copyDomainsToUser(store, guest, subject.sub);
  moveExpertRequests(store, guest, subject.sub);
  moveOrders(store, guest.sub, subject.sub);
  // A guest that has become a user must not greet the phone's next guest.
  for (const { key, value } of store.list<string>("device")) if (value === guest.sub) store.remove("device", key);
  return { json: { ok: true } };
}

const userOf = ({ store, subject }: Call) => store.get<User>("user", subject?.sub ?? "");

/** Name and picture are those that the phone pushed: an account has no others, and must not undo an edit. */
function readAccount(call: Call): Answer {
  const user = userOf(call);
  if (!user) return refuse(404, "not_found");
  const pushed = readDomain(call.store, "user", user.id, "profile")?.data as Record<string, unknown> | undefined;
  const avatarUrl = textOf(pushed?.avatarUri);
  return {
    json: {
      profile: {
        userId: user.id,
        nickname: textOf(pushed?.nickname) || user.nickname,
        phone: user.phone ?? null,
        wechatBound: false,
        ...(avatarUrl.startsWith("https://") && { avatarUrl }),
      },
    },
  };
}

function bindPhone(call: Call): Answer {
  const { store, body } = call;
  const user = userOf(call);
  if (!user) return refuse(404, "not_found");
  const refused = refuseCode(call);
  if (refused) return refused;
  const phone = textOf(body.phone);
  const other = findUser(store, "phone", phone);
  const isTaken = other && other.id !== user.id;
  // The first call stops here with 409 and leaves the code in place, so the app can ask the user
  // and send the same code again with confirmMerge.
  if (isTaken && body.confirmMerge !== true) {
    const { nickname, createdAt } = other;
    // Keeps the first three and last four digits, as in 138****8000.
    const phoneMasked = `${phone.slice(0, 3)}****${phone.slice(-4)}`;
    const otherAccount = { nickname, createdAt, phoneMasked };
    return refuse(409, "phone_taken", "该手机号已注册另一个账号", { otherAccount });
  }
  // The code outlives the question whether to merge, and is used up only here.
  store.remove("sms", phone);
  if (isTaken) {
    copyDomainsToUser(store, { type: "user", sub: other.id }, user.id);
    moveExpertRequests(store, { type: "user", sub: other.id }, user.id);
    moveOrders(store, other.id, user.id);
    // The other account goes after its things have been moved and before the number is saved, so
    // two accounts don't hold one phone.
    removeUser(store, other.id);
  }
  saveUser(store, { ...user, phone });
  return { json: { status: isTaken ? "merged" : "bound", phone } };
}

export const authRoutes = [
  route("POST", "/auth/guest", "none", openGuest),
  route("POST", "/auth/sms/send", "none", sendCode),
  route("POST", "/auth/sms/login", "none", logInByCode),
  route("POST", "/auth/login", "none", logInByPassword),
  route("POST", "/auth/wechat/login", "none", () => refuse(501, "wechat_not_configured", "微信登录暂未开通")),
  route("POST", "/auth/merge-guest", "user", mergeGuest),
  route("GET", "/auth/me", "user", readAccount),
  route("POST", "/auth/phone/bind", "user", bindPhone),
  route("POST", "/auth/account/delete", "user", ({ store, subject }) => {
    removeUser(store, subject?.sub ?? "");
    return { json: { ok: true } };
  }),
];
