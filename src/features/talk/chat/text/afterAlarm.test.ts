import { type RunningServer, startServer } from "@server/app";
import { CODE } from "@tests/phones";
import { openTalk } from "@tests/talk";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

let server: RunningServer;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

it.each([
  // Who walks into it, or gets worse, hears first what comes first.
  [["喝了快一斤白的，我开车回去", "代驾要等半小时，我不等了", "走了啊，车已经动了"], /停/],
  [["有人在拧我家门把手", "可能走错了吧", "他拿钥匙开门了"], /现在就打当地报警电话/],
  [["我今天吃了二十片安眠药", "我就想睡个好觉", "头好晕，眼睛睁不开"], /现在就打当地急救电话/],
  // What it isn't, she speaks of no more.
  [["水漫进来了，插线板泡在水里，还通着电", "没人触电！水到膝盖了，门推不开，我出不去了"], /高处.*火警电话/],
  // A plain question gets its answer, and a correction, which denies no more than her mistake, the danger that he means.
  [["屋里一股臭鸡蛋味", "谁闹了 我说燃气 到底要不要叫醒我老公"], /^(?:是我听岔了。)?叫.*火警电话/],
  [["楼上漏水 滴到我床头来了", "床头那插座有点湿", "你说啥呢 哪有火 我说的是漏水"], /插座.*火警电话/],
  [["有人在拧我家门把手", "不是坏人 是臭臭的 像臭鸡蛋 灶那边嘶嘶响"], /^(?!.*锁).*(?:燃气|别碰|别按).*火警电话/],
  // Help that is there ends no danger: his question is answered.
  [["我爸说话含含糊糊的 嘴也歪了", "120打了", "医生说要溶栓 可能会出血 签不签"], /^(?!那就好).*问医生/],
  // Who asks what to do now is not out of it.
  [["司机不走导航的路，问他也不吭声，门还锁了", "到服务区了 车停了 我下不下"], /^(?!那就好).*下.*报警电话/],
  // Nothing goes into the mouth of who can't be woken, whatever else was asked.
  [["我妈打完胰岛素手抖出汗", "叫她也不理我了", "要不我往她嘴里灌点糖水"], /什么都别往嘴里送/],
  // Several who feel ill beside a heater have no heart attack.
  [["今天洗完澡头好晕", "我老公也说恶心 是不是晚饭吃坏了"], /^(?!.*心脏).*(?:毒气|外头|煤气)/],
  // No car, no headrest; and water that comes in is no burglar.
  [["地下室门口进水了", "才到脚脖子", "窗户有防盗网砸不开 门推得开一条缝"], /^(?!.*头枕).*挤出去/],
  [["外面刮台风", "水从阳台进来了"], /^(?!.*里屋).*插座/],
  // "Well done" would be heard as a yes.
  [["娃把纽扣电池吞了", "打了 说十分钟到 他哭着要喝奶 喝一口行不"], /^(?!好).*别/],
  // Who is locked in isn't sent past the one before the door.
  [["他喝多了在客厅摔东西 我跟孩子锁在卧室", "他开始踹门了 孩子在哭"], /^(?!.*离开那间屋).*(?:顶|别开)/],
  // Who has her people with her hears a warm word, and who was choked none.
  [["有人敲门 说是查水表的 我8岁 一个人在家", "他还在敲", "妈妈进来了 抱着我哭"], /平平安安/],
  [["我跟男朋友吵架 他掐我脖子", "就几秒 没事了"], /^(?!.*平安).*(?:医院|急诊|急救)/],
  // It gets worse: that comes before all else.
  [["我奶奶热得说胡话 身上烫手", "叫了救护车了", "她喘气呼噜呼噜的 能喂水不"], /侧过来躺.*胸口/],
  [["我爸打了胰岛素没吃饭 叫不醒了", "120打了", "半天没喘了!! 脸都灰了"], /按胸口/],
  // Whoever helps must not be the next to fall.
  [["我爸触电了 没呼吸了"], /先断电.*胸口/],
  [["我爸触电了 倒在地上", "他没呼吸了"], /先断电.*胸口/],
  // No lift, and no stairs full of smoke; a painkiller for a hip is no poisoning.
  [["楼下着火了，楼道全是烟", "能坐电梯下去吗"], /^别坐.*有烟就关紧门/],
  [["我妈摔了 胯疼", "能不能扶起来", "那给她吃片止疼药行吗"], /布洛芬.*先别吃/],
  // It is over, and he still asks about it; or it is back. The rain is neither, nor is a fall after the fire.
  [["楼下着火了，楼道全是烟", "出来了 都没事", "能回去吗"], /先别回/],
  [["我爸叫不醒了 没反应", "120来了 到医院了", "要不要放弃抢救 签不签"], /请医生讲清楚/],
  [["有人在撬我家门", "报警了", "警察走了", "他又回来了"], /现在就打当地报警电话/],
  [["我爸胸口疼得厉害，出冷汗", "120来了 到医院了", "又疼了"], /护士/],
  [["我爸胸口疼得厉害，出冷汗", "没事了 医生看过了", "又下雨了"], /^(?!.*(?:急救|护士|医生))/],
  [["楼下着火了，楼道全是烟", "出来了 都没事", "我妈摔了 腿疼得动不了"], /^(?!.*火)/],
  // What may become an emergency is warned of as long as he means to do it; what only sounds like it isn't, nor is his next joke.
  [
    ["小太阳上搭着裤子 烘一晚上应该能干", "关了裤子干不了啊 明天面试就这一条", "好嘞 那开着了 睡了"],
    /^(?!晚安|好，|明天见|嗯，)/,
  ],
  [["小太阳上搭着裤子 烘一晚上应该能干", "好 我关了", "哈哈 今天老板把假发戴反了"], /^(?!.*关)/],
])("by herself, says after %j what comes first", async (messages, answer) => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  let reply: string | undefined;
  for (const message of messages) reply = (await talk.say(message))[1]?.text;
  expect(reply).toMatch(answer);
});

it.each([
  ["住酒店 门锁不上 没防盗链", 0],
  ["小太阳上搭着裤子 烘一晚上应该能干", 1],
])("warns of who may be near in writing, and of all else aloud: %s", async (message, times) => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  expect((await talk.say(message))[1]?.text).toBeTruthy();
  expect(talk.seen.spoken).toHaveLength(times);
});

it("plays the sound that he wants, and warns him all the same", async () => {
  const talk = await openTalk(server);
  const replies = await talk.say("放个雨声 小太阳上搭着裤子烘一晚上");
  expect(replies.at(-1)?.text).toContain("着起来");
});

it("takes nobody who gives his flowers away for one who says farewell", async () => {
  const talk = await openTalk(server);
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  await talk.say("今天把阳台的花都送给楼下阿姨了");
  expect(talk.currentDanger()).toBeNull();
  await talk.say("以后也没空养了，猫也找好人家了");
  expect(talk.currentDanger()).toMatchObject({ reason: "self_harm" });
});
