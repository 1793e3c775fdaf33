/*
 * Takes questions to experts from guests and users, lists them to whoever asked, and lets a
 * control call answer them. Requests lie in the store under a key that begins with their owner,
 * and that prefix is used to list, number and move them.
 */
import { serverNow } from "./clock";
import { once } from "./energy";
import { type Answer, type Call, refuse, route, textOf } from "./http";
import type { Store } from "./store";
import type { Subject } from "./tokens";

interface Request {
  id: string;
  expertId: string;
  expertName: string;
  question: string;
  preferredTime: string;
  status: string;
  expertReply?: string;
  createdAt: string;
  updatedAt: string;
}

const EXPERTS = [
  {
    id: "lin-yue",
    name: "林越",
    title: "睡眠医学科医师",
    tags: ["失眠", "易醒", "作息"],
    serviceMethods: ["图文咨询"],
    bio: "十二年睡眠门诊经验，擅长慢性失眠的行为治疗。",
    priceRmb: 199,
  },
  {
    id: "zhou-an",
    name: "周安",
    title: "心理咨询师",
    tags: ["焦虑", "情绪", "睡前放松"],
    serviceMethods: ["图文咨询"],
    bio: "陪伴因压力而睡不好的人找回夜晚的安静。",
    priceRmb: 0,
  },
  { id: "qin-he", name: "秦禾", title: "呼吸科医师", tags: ["呼吸", "打鼾"], serviceMethods: [], priceRmb: 260 },
];
const TIMES = ["anytime", "weekday_evening", "weekend_daytime"];
const KIND = "expertRequest";

/**
 * Type and id keep a guest and a user with the same id apart; the closing colon keeps id 1 from
 * matching 12.
 */
const prefixOf = ({ type, sub }: Subject) => `${type}:${sub}:`;

function ask({ store, subject, body }: Call): Answer {
  const expert = EXPERTS.find(({ id }) => id === body.expertId);
  const question = textOf(body.question).trim();
  if (!subject) return refuse(401, "unauthorized");
  if (!expert) return refuse(404, "not_found", "这位专家暂时不接受咨询");
  // The length counts after trimming, from 10 to 500 characters.
  const isWhole = question.length >= 10 && question.length <= 500 && TIMES.includes(textOf(body.preferredTime));
  if (!isWhole || body.privacyConsent !== true) return refuse(400, "invalid_request", "请检查填写的内容");
  const now = new Date(serverNow(store)).toISOString();
  // Numbers go on from what the owner holds: two requests make the next one request-0003.
  const count = store.list(KIND, prefixOf(subject)).length;
  const request: Request = {
    id: `request-${String(count + 1).padStart(4, "0")}`,
    expertId: expert.id,
    expertName: expert.name,
    question,
    preferredTime: textOf(body.preferredTime),
    status: "submitted",
    createdAt: now,
    updatedAt: now,
  };
  store.set(KIND, prefixOf(subject) + request.id, request);
  return { status: 201, json: { consultation: request } };
}

const requestsOf = (store: Store, subject: Subject) =>
  store.list<Request>(KIND, prefixOf(subject)).map(({ value }) => value);

/** A guest's questions go along into his account. */
export function moveExpertRequests(store: Store, from: Subject, userId: string): void {
  // The guest's id goes in front, so guest g1's request-0001 becomes g1-request-0001 and can't
  // overwrite the user's own request-0001. The old entries go only after all are copied.
  for (const request of requestsOf(store, from)) {
    store.set(KIND, `user:${userId}:${from.sub}-${request.id}`, { ...request, id: `${from.sub}-${request.id}` });
  }
  store.removeAll(KIND, prefixOf(from));
}

/** Lets the experts go on with every open question. */
function answerAll({ store, body }: Call): Answer {
  // Without a prefix this takes the requests of all owners, those with a reply too.
  const requests = store.list<Request>(KIND);
  for (const { key, value } of requests) {
    // An earlier reply stays when no new one is sent. With an empty body, a request that has a
    // reply becomes "replied" and any other "accepted".
    const expertReply = textOf(body.reply) || value.expertReply;
    const status = textOf(body.status) || (expertReply ? "replied" : "accepted");
    store.set(KIND, key, { ...value, status, expertReply, updatedAt: new Date(serverNow(store)).toISOString() });
  }
  return { json: { count: requests.length } };
}

/**
 * once keeps a repeated question with the same idempotency key from making a second request.
 */
export const expertRoutes = [
  route("GET", "/experts", "none", () => ({ json: { experts: EXPERTS } })),
  route("POST", "/experts/consultations", "any", once(ask)),
  route("GET", "/experts/consultations", "any", ({ store, subject }) => ({
    json: { consultations: subject ? requestsOf(store, subject) : [] },
  })),
  route("POST", "/_control/experts", "none", answerAll),
];
