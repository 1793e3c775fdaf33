/*
 * Holds the shop's goods as a fixed table and turns each row into a full `ShopProduct`. `ROWS` has
 * what differs from one product to the next; the mapping at the end takes the id from the row's
 * key, works out both prices from the one in yuan, and adds the shop's name. This happens once,
 * when the module loads, and the products keep the order of the rows.
 */
import type { ShopProduct } from "@/features/play/shop/types";

/**
 * The picked fields are copied as they are, so they follow the shop's own type. Those added below
 * are translated in `PRODUCTS`: a price of 68 becomes `rmbPrice` 68 and `energyPrice` 680, and the
 * slide becomes a list of one.
 */
type Told = Pick<ShopProduct, "name" | "summary" | "description" | "aiReason" | "icon" | "category" | "details"> & {
  /** In yuan; ten energy make one. */
  price: number;
  /**
   * The higher price from before, in yuan. Where it is missing, the product has no
   * `originalRmbPrice` key at all.
   */
  before?: number;
  slide: "moonlight" | "deepsleep" | "aurora";
};

/**
 * Each key becomes the product's id, so renaming one makes it another product to whoever kept the
 * old id. A key that is a whole number would jump to the front of the list.
 */
const ROWS: Readonly<Record<string, Told>> = {
  silk_mask: {
    name: "真丝遮光眼罩",
    icon: "😴",
    category: "recommend",
    price: 68,
    before: 88,
    slide: "moonlight",
    summary: "贴合不压眼，夜里一片安静的黑",
    description: "双面桑蚕丝，鼻翼处加了一道软边，侧睡也不漏光。",
    aiReason: "天亮得早、窗帘又不够厚的人用得上。",
    details: ["桑蚕丝面料", "鼻翼立体遮光", "可手洗"],
  },
  buckwheat_pillow: {
    name: "荞麦安睡枕",
    icon: "🛏️",
    category: "sleep",
    price: 129,
    slide: "deepsleep",
    summary: "稳稳托住颈弯，翻身也轻",
    description: "荞麦壳随头颈的形状流动，拉开拉链就能加减高度。",
    aiReason: "醒来脖子发紧时，先看看枕头高不高。",
    details: ["荞麦壳填充", "高度可调", "外套可拆洗"],
  },
  lavender_mist: {
    name: "薰衣草枕边喷雾",
    icon: "🪻",
    category: "recommend",
    price: 59,
    slide: "aurora",
    summary: "睡前喷两下，像走进傍晚的花田",
    description: "喷在枕边或被角，味道淡，半小时后散去。",
    aiReason: "给睡前留一个固定的小动作。",
    details: ["植物精油", "不含酒精", "100 毫升"],
  },
  warm_lamp: {
    name: "暖光小夜灯",
    icon: "🏮",
    category: "recommend",
    price: 89,
    before: 109,
    slide: "moonlight",
    summary: "琥珀色微光，起夜不刺眼",
    description: "光只照到脚边，起夜看得清路，回来还困着。",
    aiReason: "夜里要起来的人，别开大灯。",
    details: ["1800K 暖光", "轻触调光", "可充电"],
  },
  foot_soak: {
    name: "艾草足浴包",
    icon: "🌿",
    category: "wellness",
    price: 39,
    slide: "deepsleep",
    summary: "睡前二十分钟，让脚先暖起来",
    description: "一包一盆热水，泡到微微出汗就好。",
    aiReason: "脚凉的时候不容易入睡。",
    details: ["艾草、生姜、红花", "每盒 20 包"],
  },
  ear_plugs: {
    name: "慢回弹静音耳塞",
    icon: "🔇",
    category: "sleep",
    price: 19,
    slide: "aurora",
    summary: "把走廊和车声留在外面",
    description: "捏细放进耳道，慢慢回弹贴合，侧睡不硌。",
    aiReason: "常被外面声音吵醒，可以先试这个。",
    details: ["降噪 32 分贝", "12 对装", "附收纳盒"],
  },
  night_cream: {
    name: "晚安舒缓面霜",
    icon: "🧴",
    category: "beauty",
    price: 99,
    slide: "moonlight",
    summary: "薄薄一层，陪皮肤一起休息",
    description: "不含香精，睡前涂一层，早上洗掉。",
    aiReason: "空调房里过夜，皮肤容易干。",
    details: ["神经酰胺", "无香精", "50 克"],
  },
  morning_card: {
    name: "晨间咖啡兑换卡",
    icon: "☕",
    category: "energy",
    price: 25,
    slide: "aurora",
    summary: "睡好了，早上去喝一杯",
    description: "合作门店任选一杯中杯，三十天内有效。",
    aiReason: "上午喝，不耽误晚上睡。",
    details: ["中杯任选", "30 天有效"],
  },
  velmo_plush: {
    name: "Velmo 抱抱玩偶",
    icon: "🧸",
    category: "recommend",
    price: 158,
    slide: "aurora",
    summary: "软软的一只，专门陪你等睡意",
    description: "短绒面料，抱在怀里刚好，肚子上的月亮会微微发光。",
    aiReason: "想有个伴的晚上，它在。",
    details: ["35 厘米", "可机洗", "月亮会微微发光"],
  },
};

/** What the shop sells. */
export const PRODUCTS: readonly ShopProduct[] = Object.entries(ROWS).map(([id, { price, before, slide, ...told }]) => ({
  id,
  ...told,
  energyPrice: price * 10,
  rmbPrice: price,
  ...(before && { originalRmbPrice: before }),
  shopName: "Velmo 好眠铺",
  imageSlides: [slide],
}));
