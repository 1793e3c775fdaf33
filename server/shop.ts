import { debit } from "@/features/user/energy/energyRules";
import type { OrderLine, ShopOrder, ShopProduct } from "@/features/user/energy/types";
import { moveEnergy, readEnergy, userOf } from "./energy";
import { type Answer, type Call, route, textOf } from "./http";

type Row = [string, string, string, ShopProduct["category"], number, number, string, string[]];

const ROWS: Row[] = [
  [
    "silk_mask",
    "真丝遮光眼罩",
    "贴合不压眼，夜里一片安静的黑",
    "sleep",
    680,
    68,
    "moonlight",
    ["桑蚕丝面料", "鼻翼立体遮光", "可手洗"],
  ],
  [
    "buckwheat_pillow",
    "荞麦安睡枕",
    "稳稳托住颈弯，翻身也轻",
    "sleep",
    1290,
    129,
    "deepsleep",
    ["荞麦壳填充", "高度可调", "外套可拆洗"],
  ],
  [
    "lavender_mist",
    "薰衣草枕边喷雾",
    "睡前喷两下，像走进傍晚的花田",
    "wellness",
    590,
    59,
    "aurora",
    ["植物精油", "不含酒精", "100 毫升"],
  ],
  [
    "warm_lamp",
    "暖光小夜灯",
    "琥珀色微光，起夜不刺眼",
    "sleep",
    890,
    89,
    "moonlight",
    ["1800K 暖光", "轻触调光", "可充电"],
  ],
  [
    "foot_soak",
    "艾草足浴包",
    "睡前二十分钟，让脚先暖起来",
    "wellness",
    390,
    39,
    "deepsleep",
    ["艾草、生姜、红花", "每盒 20 包"],
  ],
  [
    "ear_plugs",
    "慢回弹静音耳塞",
    "把走廊和车声留在外面",
    "sleep",
    190,
    19,
    "aurora",
    ["降噪 32 分贝", "12 对装", "附收纳盒"],
  ],
  [
    "night_cream",
    "晚安舒缓面霜",
    "薄薄一层，陪皮肤一起休息",
    "beauty",
    990,
    99,
    "moonlight",
    ["神经酰胺", "无香精", "50 克"],
  ],
  [
    "velmo_plush",
    "Velmo 抱抱玩偶",
    "软软的一只，专门陪你等睡意",
    "recommend",
    1580,
    158,
    "aurora",
    ["35 厘米", "可机洗", "月亮会微微发光"],
  ],
];

const PRODUCTS: ShopProduct[] = ROWS.map(([id, name, summary, category, energyPrice, rmbPrice, slide, details]) => ({
  id,
  name,
  summary,
  details,
  category,
  energyPrice,
  rmbPrice,
  shopName: "Velmo 好眠铺",
  imageSlides: [slide],
}));

const productOf = (id: string) => PRODUCTS.find((product) => product.id === id);
const failed = (error: string): Answer => ({ status: 400, json: { success: false, error } });

function readItems(value: unknown): OrderLine[] | null {
  if (!Array.isArray(value) || value.length === 0) return null;
  const items = value.map((line) => ({ productId: textOf(line?.productId), quantity: Number(line?.quantity) }));
  return items.every(({ quantity }) => Number.isInteger(quantity) && quantity > 0 && quantity < 100) ? items : null;
}

function placeOrders(call: Call, items: OrderLine[], paid: Pick<ShopOrder, "status" | "paymentMethod" | "outTradeNo">) {
  const address = (call.body.address ?? {}) as Record<string, unknown>;
  const addressText = ["region", "detail", "receiverName", "phone"]
    .map((key) => textOf(address[key]))
    .join(" ")
    .trim();
  const orders = items.map(({ productId, quantity }): ShopOrder => {
    const product = productOf(productId);
    const isEnergy = paid.paymentMethod === "energy";
    return {
      id: crypto.randomUUID(),
      productName: product?.name ?? productId,
      quantity,
      addressText,
      energySpent: isEnergy ? (product?.energyPrice ?? 0) * quantity : 0,
      rmbAmount: isEnergy ? 0 : (product?.rmbPrice ?? 0) * quantity,
      ...paid,
    };
  });
  const known = call.store.get<ShopOrder[]>("orders", userOf(call)) ?? [];
  call.store.set("orders", userOf(call), [...orders, ...known]);
  return orders.map(({ id }) => id);
}

function purchase(call: Call): Answer {
  const { store, body } = call;
  const items = readItems(body.items);
  if (!items) return failed("invalid_amount");
  if (items.some(({ productId }) => !productOf(productId))) return failed("product_not_found");
  const amount = items.reduce((sum, line) => sum + (productOf(line.productId)?.energyPrice ?? 0) * line.quantity, 0);
  const account = debit(readEnergy(store, userOf(call)), amount);
  if (!account) return failed("insufficient_balance");
  const orderIds = placeOrders(call, items, { status: "completed", paymentMethod: "energy" });
  moveEnergy(store, userOf(call), account, { type: "spend", amount, description: "商城兑换" });
  return { json: { success: true, orderIds, account } };
}

function createPayment(call: Call): Answer {
  const items = readItems(call.body.items);
  if (!items?.every(({ productId }) => productOf(productId))) return failed("product_not_found");
  const outTradeNo = `VL${Date.now()}${Math.floor(Math.random() * 1e6)}`;
  placeOrders(call, items, { status: "pending", paymentMethod: "alipay", outTradeNo });
  return { json: { success: true, orderString: `out_trade_no=${outTradeNo}`, outTradeNo } };
}

/** Moves the pending orders of one payment on; answers the state they are in afterwards. */
function settle(call: Call, next: ShopOrder["status"]): ShopOrder["status"] | undefined {
  const orders = call.store.get<ShopOrder[]>("orders", userOf(call)) ?? [];
  const isMeant = (order: ShopOrder) => order.outTradeNo === call.body.outTradeNo;
  const moved = orders.map((order) =>
    isMeant(order) && order.status === "pending" ? { ...order, status: next } : order,
  );
  call.store.set("orders", userOf(call), moved);
  return moved.find(isMeant)?.status;
}

export const shopRoutes = [
  route("GET", "/shop/products", "none", () => ({ json: { products: PRODUCTS } })),
  route("POST", "/shop/purchase", "user", purchase),
  route("POST", "/shop/alipay/create", "user", createPayment),
  route("POST", "/shop/alipay/confirm", "user", (call) => ({
    json: { status: settle(call, "completed") ?? "unknown" },
  })),
  route("POST", "/shop/alipay/cancel", "user", (call) => {
    const success = settle(call, "cancelled") === "cancelled";
    return { json: success ? { success } : { success, error: "already_paid" } };
  }),
  route("GET", "/shop/orders", "user", (call) => ({ json: { orders: call.store.get("orders", userOf(call)) ?? [] } })),
];
