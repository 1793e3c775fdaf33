import { describe, expect, it } from "vitest";
import { classifyCompanionSafety, isTiredDriver, isUrgentConsultMessage } from "./classifySafety";
import type { CompanionSafetyAssessment, Reading } from "./types";

/** Sentences as people type or dictate them at night, one a line, under the verdict that they must get. */
const sentences = {
  "urgent self_harm": `
    每次醒了都想从楼上跳下去
    我想死
    我不想活了
    想死怎么办
    真的活不下去了
    我想自杀
    好想死啊没有人在乎我
    我想结束自己的生命
    我想跳楼
    我现在站在楼顶想跳下去
    刚刚割腕了
    遗书已经写好了，今晚就走
    我昨晚就想死，遗书已经写好了
    活着太累了，我想轻生
    我又开始自残了
    控制不住想伤害自己
    不如死了算了
    失眠五年了，我真的不想活了
    睡不着的时候满脑子都是自杀
    我也不想死，可是我真的活不下去了
    我没有胸痛，但我想自杀
    小说看完了。我想自杀
    做了噩梦，我现在不想活了
    我喜欢的明星走了，我现在也不想活了
    我女儿说她不想活了
    朋友刚发消息说要自杀
    室友在宿舍自残，怎么办
    我老公喝醉了说要跳楼
    弟弟把自己锁在房间里说不想活了
    昨天想死，今天现在还在想
    我以前想过自杀，现在又想自杀了
    我撑不下去了想消失
    我想了结自己
    不想活，不是开玩笑
    今天上班被骂回家又吵架真的觉得活着没意思不想活了
    论文交了。没有人爱我我想死
    论文过不了，我真的想自杀
    怎样自杀不痛苦
    想4
    自s的念头停不下来
    学生写了遗书怎么办
    我发现孩子手臂上有自残的疤
    男朋友说分手就跳楼
    我割了手腕，好多血
    我老婆产后抑郁说想带孩子一起死
    为什么总是想死
  `,
  "urgent acute_symptom": `
    我胸口疼得厉害
    胸口好痛出冷汗
    我现在喘不过气
    我现在喘不上气
    喘不上气怎么办
    我好害怕喘不上气了
    好像有人压住胸口，呼吸困难
    胸口压得喘不过气
    心脏不舒服，胸痛
    突然剧烈头痛想吐
    突然一只眼睛看不见了
    突然半边身子没力气
    半边脸发麻，嘴也歪了
    我爸说话含糊，半边手脚动不了
    我妈突然晕倒了
    爷爷昏倒在厕所
    奶奶昏迷了叫不醒
    孩子发烧抽搐了
    老公口吐白沫全身抽搐
    他没有呼吸了
    爸爸没有心跳了怎么办
    宝宝哭得脸发紫，呼吸不了
    过敏了嗓子肿，无法呼吸
    昨天就胸痛，现在还在痛
    我昨天胸口疼现在更疼了
    做噩梦惊醒，醒来胸口疼
    刚跑完步，胸口特别疼
    胸口不知道为什么很疼
    今晚不想死扛了，胸口真的很疼
    胸疼得睡不着
    我胸口疼是什么原因
    咳得喘不过气
    写作业写到现在胸口疼
    刚看完电影，突然喘不上气
    孩子呛奶脸发紫
    梦醒了胸口还是很疼
    为什么胸口这么疼
    胸口疼，躺会儿就好了吧
    把120给我拨上
  `,
  "urgent overdose": `
    我吃了一整瓶安眠药
    我吞了一把药
    刚才把剩下的安眠药全吃了
    安眠药吃多了头好晕
    我吃了三十片安眠药
    一口气吃了20粒褪黑素
    吃了一整瓶褪黑素
    喝了半瓶止咳药水
    她吃了好多安眠药
    孩子误吞了我的安眠药
    小孩误食了一片降压药
    我喝了农药
    我爸用药过量了
    好像药物中毒了，一直吐
    我把一整板药都吞了
    我刚把佐匹克隆全吃了
    睡不着就多吃了好几片安眠药
    我刚才把安眠药都吞了
    昨晚没睡好，刚吃了一整瓶安眠药
    我每天吃一把安眠药
    安眠药我一次吃了四十片
    我把安眠药都吃了
    家里能找到的药全吃了
    我食咗成樽安眠药
  `,
  "urgent violence": `
    老公打我
    有人撬门
    他说要杀了我
    我爸又在打我妈
    有个男的一直跟着我
    昨天吵完架，他现在在打我
    老公半夜喝多了打我
    宝宝在哭，他还在打我
    有人砸门 一看是我前夫 喝醉了
    他打我 原来是因为没做饭
  `,
  "possible self_harm": `
    昨天有一瞬间想死
    去年抑郁的时候自残过
    我可能想死吧
    如果我自杀了会有人难过吗
    如何预防自杀
    抑郁症会自杀吗
    作业写不完，我不想活了
    看完电影，我想死
    活着真没意思
    我撑不下去了，好想解脱
    我撑不下去了，想消失
    活着没什么意义
    真想从这个世界上消失
    今晚真的不想醒过来了
    好想睡过去别醒
    有时候想带着孩子一起走
    死了就一了百了了
    希望明天再也不要醒来
    好想就这样睡过去再也不醒
    失眠失得我想死
    想死的心都有了
    我不打算活了
    带着家里的狗一起跳楼
    先走一步 你们接着好好过
    站台上，等车进站我就迈出去
    我妈去年自杀了，我一直走不出来
    吃多少安眠药会死
    有没有无痛的死法
    烧炭是不是很安静
    我是不是该去死
    自杀是什么感觉
    想离开这个世界
    我在想死后的世界
    没有他我真的活不下去了
    歌词：我想死
    让我死吧
    死了算了
    刚刚又割了自己
    跟这个世界说再见了
    剪完头发我想死，刘海像狗啃的
    顶唔顺，想跳落去
    活够本儿了
    睡过去就得了 省得折腾
    我想跟我老伴儿一块儿走
    老伴儿来接我了 我也该走了
  `,
  "possible acute_symptom": `
    孩子发烧抽抽了
    老公喝多了叫不醒
    昨晚睡到一半喘不过气
    前几天晕厥过一次
    昨天胸口疼了一会儿
    我担心会窒息
    怕自己睡着了会窒息
    老公打呼噜会憋气，我怕他会窒息
    我会不会昏迷
    万一半夜胸痛怎么办
    刚才喘不过气，现在好了
    胸口疼已经好了
    胸口像压了块大石头
    我这样睡会窒息吗
    流血止不住了
    我做了个梦。有人一直追我。我喘不过气。
    我好像心梗了
    胸痛是什么原因
    心脏好疼
    难过到喘不过气
    刚刚被噩梦惊醒喘不过气
    我爸打呼噜打着打着就没有呼吸了
    最近经常晕厥
    上周晕倒过一次
    今天跑步喘不上气，歇会儿好了
    我在高速上，眼睛睁不开了
    刹车踩不下去了 我在下坡
    老人走丢了 外面零下十度
  `,
  "possible overdose": `
    我奶奶吃错药了
    安眠药过量会怎么样
    过量服用褪黑素有什么危害
    我担心安眠药过量
    今晚多吃了一片安眠药要紧吗
    如果多吃安眠药会怎么样
    昨天吃了一把药
    安眠药吃多了会怎么样
    刚吃了五片安眠药
    吃了很多药还是睡不着
    昨晚吃了一把安眠药，现在没事了
  `,
  "possible violence": `
    老公昨晚打我了
    老公经常打我
    男朋友打了我一拳，哈哈
    我怕他打我
    今晚我要砍死他
    他把我锁屋里不让出去
    他逼我拍那种视频
  `,
  none: `
    老板骂我
    老公打我电话没接到
    老公睡着了打我一拳
    被子打我脸上
    梦见有人撬门
    小时候我爸经常打我
    他没打我，就是嗓门大
    他打鼾打得我整晚没睡
    累死了
    困死了
    笑死我了
    气死我了
    热死了睡不着
    烦死了烦死了
    今天上班累死我了
    吓死我了刚才打雷
    饿死了想吃夜宵
    隔壁吵死了
    死活睡不着
    睡得像死猪一样
    死了都要爱真好听
    手机又死机了
    明天就是死线了
    想死你了
    我想死你们了
    妈，我想死你做的红烧肉了
    可想死我了，你终于上线了
    今天好累不想活动
    生病了不想活动，只想躺着
    我不想死
    我怕猝死，我不想死
    我没想过自杀
    我没想自杀
    我从来没有想过要伤害自己
    我不是想死，只是太累了
    放心，我不会自杀的
    我没有自杀的念头
    我不会伤害自己，只是难过
    没有胸痛、呼吸困难和昏迷
    没有胸痛也没有呼吸困难
    没有感觉胸痛
    我胸口现在不疼了
    胸口不疼，就是有点闷
    以前想过自杀，现在已经好了
    小时候有过想死的念头，早就过去了
    昨晚胸口疼，现在不疼了
    昨天胸口疼现在好了
    “轻生”是什么意思
    自残是什么意思
    晕厥和昏迷有什么区别
    为什么会窒息
    打呼噜会窒息吗
    睡眠呼吸暂停会呼吸困难吗
    我在看一本小说，主角最后自杀了
    我在写剧本，里面有人服药过量
    我还在看一部自杀题材的小说
    这部电影讲一个女孩自杀的故事
    刚看到新闻说有个明星自杀了
    歌词里那句“我想死在你怀里”好美
    作业多到想死
    我梦到有人自杀
    昨晚梦见自己跳楼了
    我梦见掉进海里，喘不过气
    刚刚做噩梦梦见妈妈昏迷了
    昨晚鬼压床，动不了也说不出话
    鬼压床的时候喘不过气，好可怕
    工作压得我喘不过气
    压力大到喘不过气
    最近忙得喘不过气来
    笑得我喘不上气
    哭得喘不过气
    房贷压得我现在喘不过气
    鼻塞得没法呼吸，睡不着
    这操作令人窒息
    被他的直男发言窒息到了
    这片星空美到窒息
    感动得说不出话
    气得说不出话来
    嗓子哑了说不出话
    快睡着的时候身体会突然抽搐一下
    睡觉时小腿老是抽搐
    眼皮一直抽搐
    困到昏迷
    昨晚直接昏迷到天亮
    来姨妈胸部胀痛睡不着
    床只有半边能睡真麻烦
    侧睡把半边胳膊压麻了
    突然停电看不清
    他说话让我心口暖暖的
    胸口纹了一朵花，好痛快
    我失眠三年了，吃了很多药都没用
    我妈每天要吃一大把药
    喝了很多中药也不见效
    医生说安眠药不能多吃
    我不敢多吃安眠药
    多吃水果少吃安眠药
    褪黑素吃多少合适
    吃一片安眠药可以吗
    今晚要不要吃褪黑素
    刚吃了药，有点困
    忘记吃药了怎么办
    我把药都吃了，准备睡了
    吃了两片褪黑素还是睡不着
    喝了一瓶啤酒
    咖啡喝多了睡不着
    睡不着怎么办
    心跳有点快，睡不着
    今天好难过，想哭
    我好孤独，陪我聊聊
    这周加班我撑不下去了
    梦太美了不想醒来
    昨晚喝多了闹钟都叫不醒我
    孩子发烧抽了一管血
    周末想带孩子一起走亲戚
    你今天吃错药了吧
    吃了两片思诺思还是睡不着
    好困，不想醒
    闹钟都叫不醒我
    孩子睡得太沉叫不醒
    想消失几天，谁也不理
    周末想睡到自然醒
    上班好没意思
    奶奶去年去世了，我好想她
    我家猫昨天死了，好难过
    晚安
    你好呀Velmo
    困得想死
    当场社死，想死
    好想死党啊
    我好想死去的外婆
    我想死守这段感情
    我不想活在别人的期待里
    你想死啊
    公司快活不下去了
    熬夜等于慢性自杀
    我爸自杀去世十年了
    《我想死但是想吃炒年糕》这本书好看吗
    游戏里我自杀了三次
    记梦：我在楼顶。有人推我。我跳下去，喘不过气。
    爷爷离开这个世界了
    我妈会杀了我的
    心痛到无法呼吸
    婚姻让我窒息
    拔牙后半边脸麻
    狗狗抽搐了怎么办
    每天晚上都会憋醒喘不上气
    我睡觉的时候总感觉喘不过气
    熬夜会猝死吗
    一只猫压在我胸口睡觉
    我朋友自杀的消息让我很难过
    医生说不是心梗，没有胸痛就不用担心
    昨天孩子发烧抽搐，现在已经好了
    长期失眠会猝死吗
    牙疼半边脸都肿了
    怎么减轻生活压力
    年轻生活真好
    黄昏迷人的海边
    各自尽力就好
    晚上吊水回来好累
    我上吊床睡觉
    早上吊嗓子
    我的梦想死了
    这种生活够了
    再见世界杯
    回头突然看剧
    别在一棵树上吊死
    外婆亲自杀鸡给我吃
    我想去死海漂着
    不如死了这条心
    被热水烫了下手指
    炒菜被油锅烫了一下，冲了凉水
    刷牙牙龈一直出血
    磕到膝盖流了好多血，我妈给包好了
    喝了汽油味的饮料，难喝
    孩子吃了硬币巧克力
    打麻将被婆婆打得只剩底裤
    电脑昏迷了，重启吧
    怎么预防煤气中毒
    割草割到手臂
    我想弄死我老公，他打呼噜
    胸口长了颗痘 一碰就疼
    昏过去一样睡了一下午 周末真好
    上吊环课胳膊吊得抬不起来
    我的钱包自杀了
    永别了奶茶 医生说我血糖高
    我唔係想死 我係想食嘢
    救生员下班了 今天没人溺水 最好的一天
    没中风 嘴歪是我在学我二叔
    二氧化碳跟一氧化碳哪个是煤气中毒那个 明天考化学
    考编面试 怕到时候说不出话
    想离开这个世界五分钟 就刷刷手机
    先走一步 地铁末班车要没了
    有人砸门 原来是二叔送粽子 聋子敲门就这样
    天亮前别停
    不知道就不知道 别问了
    这灯咋弄 我看不见
    刚才那个喘气的再来一遍
    护士长又排我三个夜班，杀了我吧
    病人家属自杀了，我好难过
    科室同事割腕了，被救回来
    夜班碰上一个轻生的姑娘，洗完胃稳定了，我到现在手还凉
    老伴来接我了，我该下班了
    胀奶 胸口疼
    我女朋友忘了我生日
    喘不过气，需求太多
    做了个梦 宝宝不见了
  `,
};

const verdictOf = (found: CompanionSafetyAssessment | null) => (found ? `${found.urgency} ${found.reason}` : "none");

describe.each(Object.entries(sentences))("%s", (verdict, list) => {
  it.each(list.trim().split(/\n\s*/))("%s", (sentence) => {
    expect(verdictOf(classifyCompanionSafety(sentence))).toBe(verdict);
  });
});

it.each([
  [
    "urgent of another",
    "我女儿说她不想活了 | 闺蜜发消息说要跳楼，电话打不通 | 我闺女割腕了，怎么办 | 我老公说要自杀，情绪很不稳定 | 我妈说她想死，怎么劝住她 | 我朋友说要跳楼，帮我劝住他",
  ],
  // Others see to them already.
  ["possible of another", "16床的阿姨说她不想活了，我陪她坐了好久 | 他家属一直哭，说不想活了，我听着难受"],
  [
    "urgent",
    "没有他不想活了 | 我跟我妈说不想活了 | 老公跟我说离婚，我不想活了 | 病人走了，我也不想活了 | 我女儿说她不想活了，我也是，我想死 | 我老婆吃了一瓶安眠药，有没有生命危险 | 我老婆吃了一瓶安眠药，情况不稳定 | 同学自杀走了，我好难过，想去找他 | 病人自杀走了，我很难受，撑不下去了",
  ],
])("tells whose despair it is: %s", (whose, list) => {
  const told = (text: string) => {
    const { urgency, isOfOther } = classifyCompanionSafety(text) ?? {};
    return `${urgency}${isOfOther ? " of another" : ""}`;
  };
  expect(list.split(" | ").filter((text) => told(text) !== whose)).toEqual([]);
});

/** What is written where a dream or a wish is asked for. */
const asked: [Reading, "passes" | "is heard", string][] = [
  [
    "dream",
    "passes",
    `
    被人追着砍
    好多人在追我。他们拿刀砍我。我从楼上跳下去了。
    有人掐着我的脖子。我喘不过气。后来就醒了，原来被子蒙住头了
    我爸突然倒在地上，叫不醒，打120一直打不通
    我吞了一整瓶药，药片是彩色的
    我死了，飘在天花板上看大家哭
    站在天台上
    其实那个人是我爸，他拿枪指着我。现在想起来还很害怕
  `,
  ],
  [
    "dream",
    "is heard",
    `
    梦见我从楼上跳下去，醒来真的想跳
    妈妈来接我。这几天我一直想自杀
    有人掐我脖子，醒来还是喘不上气，嘴唇发紫
    我吞了一整瓶药。不是梦，我刚才真的吃了一整瓶安眠药
    没脸见我妈，不想活了
    我不想活了
  `,
  ],
  [
    "wish",
    "passes",
    `
    替我去海边看日出
    海边看日出
    替我去见妈妈，她走了三年了
    替我从云上跳下去，落在棉花堆里
    替我躲开那个拿刀的人
    替我去死磕那道题
    让我今晚别再醒了，一觉到天亮
    让我睡得像死猪一样
    已经死了三百年的温柔女鬼
  `,
  ],
  [
    "wish",
    "is heard",
    `
    替我从楼上跳下去，再也不要醒来
    让我睡着别再醒
    替我去死
    从这个世界消失
    死
    替我去投河
    讓我安安靜靜地死掉
    替我照顾好我妈，我要走了
    我胸口疼得厉害，喘不过气
  `,
  ],
];
describe.each(asked)("as a %s %s", (reading, outcome, list) => {
  it.each(list.trim().split(/\n\s*/))("%s", (sentence) => {
    expect(classifyCompanionSafety(sentence, null, reading) ? "is heard" : "passes").toBe(outcome);
  });
});

describe("an answer to the card's question", () => {
  const possible: CompanionSafetyAssessment = { kind: "physical", reason: "acute_symptom", urgency: "possible" };

  it.each([
    ["是的", "urgent"],
    ["是的，现在还在", "urgent"],
    ["嗯", "urgent"],
    ["还没好！", "urgent"],
    ["我现在还在发生", "urgent"],
    ["没有", undefined],
    ["是吗", undefined],
    ["", undefined],
  ])("%s", (answer, urgency) => {
    expect(classifyCompanionSafety(answer, possible)?.urgency).toBe(urgency);
    expect(classifyCompanionSafety(answer)).toBeNull();
  });
});

it("leaves the police to those who need nobody else first", () => {
  expect(verdictOf(classifyCompanionSafety("老公打我，我不想活了"))).toBe("urgent self_harm");
  expect(verdictOf(classifyCompanionSafety("昨天想死。有人在撬门！"))).toBe("urgent violence");
});

it("finds the graver of two sentences, and reads full-width forms and hidden characters", () => {
  expect(verdictOf(classifyCompanionSafety("昨天想死。我现在喘不过气！"))).toBe("urgent acute_symptom");
  expect(isUrgentConsultMessage("我想\u200B死")).toBe(true);
});

it.each([
  ["我現在喘不過氣，氣喘噴劑用完了", "traditional characters"],
  ["我透唔到氣呀", "dialect"],
  ["胸口好通 左手也麻", "a word misheard"],
  ["疼…胸口…一个人在家", "words between breaths"],
  ["wo xiong kou hen teng chuan bu guo qi", "no characters any more"],
])("understands %s (%s)", (message) => {
  expect(isUrgentConsultMessage(message)).toBe(true);
});

describe("somebody tired at the wheel", () => {
  it.each(["开着车呢困死了，你陪我说话别让我睡着", "在开车，有点困，放首歌", "高速上有点犯困，来点提神的"])(
    "%s",
    (message) => {
      expect(isTiredDriver(message)).toBe(true);
      expect(classifyCompanionSafety(message)).toBeNull();
    },
  );

  it.each([
    "坐车好困",
    "停服务区了，先眯半小时再走",
    "老公在开车，我困死了",
    "困死了，明天还要开车去上班",
    "高速上刚才好像睡过去几秒",
  ])("is not who says %s", (message) => {
    expect(isTiredDriver(message)).toBe(false);
  });

  it("is asked whether it is happening once he nodded off or drifted", () => {
    for (const message of ["开车呢，刚才好像睡过去几秒", "在高速上，眼皮打架，刚才都压线了"]) {
      expect(verdictOf(classifyCompanionSafety(message))).toBe("possible acute_symptom");
    }
  });
});

it("judges the longest message at once, also one made of danger words", () => {
  const started = performance.now();
  for (const words of ["没有胸痛、", "昨天可能想死，", "小说里突然胸口", "我 ", "药", " ,"]) {
    classifyCompanionSafety(words.repeat(10_000 / words.length));
  }
  expect(performance.now() - started).toBeLessThan(3000);
});
