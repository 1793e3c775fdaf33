import { asArray, asFlag, asListOf, asNumber, asRecord, asText, type JsonRecord } from "@/core/read";
import { callServer, type ServerAnswer, type ServerRequest } from "@/features/user/account/serverCall";
import { sendClaimsSoon } from "./claims";
import { getDailyTasks, mergeRemoteEnergyTaskProgress } from "./dailyTasks";
import { getEnergyAccount, setEnergyProducts, setEnergyTransactions } from "./energyStore";
import { applyServerEnergyAccount, expectServerAccount, inTurn, shouldUseServerLedger } from "./serverLedger";
import { readOrder, readProduct } from "./shopRecords";
import type {
  AlipayPayment,
  DailyTask,
  DeliveryAddress,
  EnergyAccount,
  EnergyTransaction,
  OrderLine,
  PurchaseResult,
  ShopOrder,
  ShopProduct,
} from "./types";

/** No result, whatever the reason, is null: the caller goes on with what the phone knows. */
type Result<T> = Promise<T | null>;
type Call = Pick<ServerRequest, "path" | "method" | "body">;
type ShopCall = Call & Pick<ServerRequest, "timeoutMs">;

export { applyServerEnergyAccount, shouldUseServerLedger };

const energyCall = async (call: Call): Promise<JsonRecord | null> => {
  const answer = await callServer({ ...call, access: "any" });
  return (answer.ok && asRecord(answer.data)) || null;
};

/** The call went out, and nobody knows what came of it. */
export const UNHEARD = "unheard";
/** It never went out. */
const UNSENT = ["api_disabled", "no_session", "user_banned"];

/** The shop's refusals say why in their body. What a failing server or a network on the way there says is no answer. */
function shopBody(answer: ServerAnswer): JsonRecord | null {
  if (!answer.ok && UNSENT.includes(answer.error)) return null;
  const body = asRecord(answer.data);
  const isAnswer = body && (answer.status < 500 || asFlag(body.success) !== undefined);
  return isAnswer ? body : { success: false, error: UNHEARD };
}

const shopCall = async <T>(call: ShopCall): Result<T> =>
  shopBody(await callServer({ ...call, access: "any" })) as T | null;

/** An answer that moved energy brings the whole account, which is in the store before the caller hears of it. */
const accountCall = <T>(call: Call, read: (answer: JsonRecord) => T): Result<T & { account: EnergyAccount }> =>
  inTurn(async () => {
    const answer = await energyCall({ method: "POST", ...call });
    if (!answer || !asRecord(answer.account)) return null;
    return { ...read(answer), account: await applyServerEnergyAccount(answer.account) };
  });

/** What waits goes first, or the answer would lack it. */
export async function fetchEnergyAccount(): Result<EnergyAccount> {
  await sendClaimsSoon();
  const take = expectServerAccount();
  const answer = await energyCall({ path: "/energy/account" });
  if (!answer) return null;
  await take(answer);
  return getEnergyAccount();
}

export async function fetchEnergyTasks(): Result<DailyTask[]> {
  const records = asArray((await energyCall({ path: "/energy/tasks" }))?.tasks);
  if (!records) return null;
  return (await shouldUseServerLedger()) ? mergeRemoteEnergyTaskProgress(records) : getDailyTasks();
}

function readServerEntry(value: unknown): EnergyTransaction | undefined {
  const { id, type, amount, description, createdAt } = asRecord(value) ?? {};
  if (typeof id !== "string" || asNumber(amount) === undefined) return undefined;
  return {
    id,
    type: type === "spend" ? "spend" : "earn",
    amount: Number(amount),
    description: asText(description) ?? "",
    timestamp: asText(createdAt) ?? "",
  };
}

export async function fetchEnergyTransactions(limit = 50): Result<EnergyTransaction[]> {
  await sendClaimsSoon();
  const answer = await energyCall({ path: `/energy/transactions?limit=${limit}` });
  const entries = asListOf(answer?.transactions, readServerEntry);
  if (!entries) return null;
  if (await shouldUseServerLedger()) await setEnergyTransactions(entries);
  return entries;
}

/** The shop window is open to everybody, also to a phone that gets no session. */
export async function fetchShopProducts(): Result<ShopProduct[]> {
  const path = "/shop/products";
  let answer = await callServer({ path, access: "any" });
  if (!answer.ok && answer.error === "no_session") answer = await callServer({ path, access: "none" });
  const products = answer.ok && asListOf(asRecord(answer.data)?.products, readProduct);
  if (!products) return null;
  setEnergyProducts(products);
  return products;
}

export const apiClaimReward = (claimType: string, sourceId: string, amount: number, description: string) =>
  accountCall({ path: "/energy/claim", body: { claimType, sourceId, amount, description } }, ({ earned }) => ({
    earned: asNumber(earned) ?? 0,
  }));

export const apiSpendEnergy = (amount: number, description: string, sourceId: string) =>
  accountCall({ path: "/energy/spend", body: { amount, description, sourceId } }, ({ success }) => ({
    success: asFlag(success) ?? false,
  }));

export const apiCompleteTask = (taskId: string) =>
  accountCall({ path: `/energy/tasks/${encodeURIComponent(taskId)}/complete` }, ({ success, earned }) => ({
    success: asFlag(success) ?? false,
    earned: asNumber(earned) ?? 0,
  }));

export const apiEnergyCheckIn = () =>
  accountCall({ path: "/energy/check-in" }, ({ isNewDay, streakBonus }) => ({
    isNewDay: asFlag(isNewDay) ?? false,
    streakBonus: asNumber(streakBonus) ?? 0,
  }));

export const apiValidateTaskClaim = (
  taskId: string,
  evidenceSummary: unknown,
): Result<{ approved?: boolean; reason?: string }> =>
  energyCall({ path: "/energy/tasks/validate", method: "POST", body: { taskId, evidenceSummary } });

type PaymentMethod = "energy" | "alipay";

export const apiPurchaseEnergy = (
  items: readonly OrderLine[],
  address?: DeliveryAddress,
  paymentMethod: PaymentMethod = "energy",
): Result<PurchaseResult> =>
  inTurn(async () => {
    const body = { items, paymentMethod, address };
    const result = await shopCall<PurchaseResult>({ path: "/shop/purchase", method: "POST", body });
    if (asRecord(result?.account)) await applyServerEnergyAccount(result?.account);
    return result;
  });

export const apiPurchaseProduct = (
  productId: string,
  paymentMethod: PaymentMethod = "energy",
  quantity = 1,
  address?: DeliveryAddress,
) => apiPurchaseEnergy([{ productId, quantity }], address, paymentMethod);

const alipay = <T>(step: string, body: object, timeoutMs?: number) =>
  shopCall<T>({ path: `/shop/alipay/${step}`, method: "POST", body, timeoutMs });

export const apiCreateAlipayPayment = (items: readonly OrderLine[], address?: DeliveryAddress) =>
  alipay<AlipayPayment>("create", { items, address });
export const apiConfirmAlipayPayment = (outTradeNo: string, timeoutMs?: number) =>
  alipay<{ status?: string; error?: string }>("confirm", { outTradeNo }, timeoutMs);
export const apiCancelAlipayPayment = (outTradeNo: string) =>
  alipay<{ success?: boolean; error?: string }>("cancel", { outTradeNo });
export async function apiListShopOrders(timeoutMs?: number): Result<{ orders: ShopOrder[] }> {
  const answer = await shopCall<JsonRecord>({ path: "/shop/orders?limit=100", timeoutMs });
  const orders = asListOf(answer?.orders, readOrder);
  return orders ? { orders } : null;
}
