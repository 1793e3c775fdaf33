import { inSight, raiseKeyboard } from "./keyboard";
import { acceptLegal, enterAsGuest, leave, openTab, press } from "./steps";
import { auditedWalk, enlargeTexts } from "./walk";

const ADDRESS = { 收货人: "小安", 手机号: "13800138000", 省市区: "上海市 徐汇区", 详细地址: "安福路 1 号" };

auditedWalk(
  "buys something for the night",
  async ({ page, look, visit, hasLargeTexts }) => {
    const button = (name: RegExp) => page.getByRole("button", { name }).last();
    await acceptLegal(page);
    await enterAsGuest(page);
    if (hasLargeTexts) await enlargeTexts(page);
    await press(page, "稍后再说");

    await openTab(page, "推荐");
    await page.getByText("本周严选").waitFor();
    await look("shop");
    await visit("搜索商品");
    await page.getByLabel("搜索商品或店铺").fill("眼罩");
    await page.getByText("搜索结果").waitFor();
    await button(/^真丝遮光眼罩/).click();
    await page.getByText("Velmo推荐理由").waitFor();
    await look("product");
    await press(page, "加入购物车");
    await button(/^购物车，1 件/).click();
    await page.getByText("合计 ¥68.00").waitFor();
    await look("cart");
    await press(page, "去结算");
    await visit("能量支付并下单", "新增地址");
    for (const [label, text] of Object.entries(ADDRESS)) await page.getByLabel(label, { exact: true }).fill(text);
    await raiseKeyboard(page, true);
    const typed = page.getByLabel("详细地址", { exact: true });
    // Phones scroll to the typed field by themselves.
    await typed.scrollIntoViewIfNeeded();
    await inSight(typed);
    await raiseKeyboard(page, false);
    await look("address");
    await press(page, "保存地址");
    await page.getByRole("heading", { name: "新增地址" }).waitFor({ state: "hidden" });
    await look("checkout");
    await button(/更换地址/).click();
    await page.getByRole("heading", { name: "收货地址" }).waitFor();
    await look("addresses");
    await leave(page, "返回");
    await press(page, "支付宝");
    await press(page, "支付宝支付 ¥68.00");
    await page.getByText("下单成功").waitFor();
    await look("paid");
    await leave(page, "完成");
    await leave(page, "返回");

    await page.getByRole("button", { name: "购物车，0 件商品" }).waitFor();
    await press(page, "订单");
    await page.getByText("已支付").waitFor();
    await look("orders");
    await leave(page, "返回");
    await press(page, "能量");
    await visit("查看全部");
    await leave(page, "关闭");
    await visit("排行榜", "排行榜");
  },
  { isLong: true },
);
