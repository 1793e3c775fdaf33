import { describe, expect, it } from "vitest";
import { classifyCompanionTurnByRules, type StyleRuleInput } from "./styleRules";

/** Everyday messages, one a line, under the style in which Velmo must answer them. */
const messages = {
  chat: `
    晚上好
    你好呀
    今天好累啊
    我回来了
    睡不着，陪我聊聊
    陪我说说话吧
    只想找人聊聊
    别分析，我最近睡不着
    先听我说，别给建议
    当个树洞就好
    今天被领导骂了，好委屈
    心情不好
    压力好大
    想哭
    我好孤独
    我好想你
    今天我生日，没有人记得
    刚和男朋友吵架了
    分手了，好难过
    我昨晚梦见外婆了
    做了一个奇怪的梦
    你在干嘛
    你睡了吗
    你喜欢什么颜色
    你会做梦吗
    给我讲个笑话
    今天吃了火锅，好开心
    明天要考试了，有点紧张
    我升职了！
    周末去爬山了
    外面下雨了
    今天加班到十点
    孩子终于睡了，松了口气
    我家猫在打呼噜
    谢谢你陪我
    晚安
    我要睡了，明天见
    好的，谢谢！
    嗯嗯
    我们已经聊天聊很久了
    这部剧已经更新到下周了
    今天已经下雨一整天了
    有没有什么问题想问我
    我写一个故事，主角失眠了，开头怎么写
    今晚有点焦虑
    不想说话
    为什么没有人喜欢我
    为什么我总是这么难过
    我是不是很没用
    我是不是很烦
    我是不是打扰你了
    为什么他不回我消息
    放假五天了好开心
    我每天都很开心
    每天睡前看会儿书
    每晚十一点睡，七点自然醒
    手机用久了，药膏忘记带
    最近总是半夜醒
    头疼
    爸爸走了三天了，一直睡不着
    爸在ICU第五天了，医生说今天能自己呼吸了，我终于敢躺一会儿
    停药一个月了，睡得比吃药的时候还好
    我没吃安眠药，就喝了牛奶
    我闺蜜这一周天天失眠，好可怜
  `,
  explain: `
    为什么会早醒
    为什么会入睡困难
    为什么人会做梦
    深睡是什么
    REM是什么意思
    褪黑素是什么
    打鼾是怎么回事
    白噪音是什么原理
    深睡和浅睡有什么区别
    午睡多久合适
    午睡多久最合适？
    成年人深睡多少合适
    睡眠评分的正常范围是多少
    如何改善睡眠质量
    怎么提升深睡质量？
    有哪些方法可以快速入睡
    怎么睡前放松？
    怎么调整生物钟？
    睡眠环境怎么优化？
    做梦多是好事吗？
    打鼾需要担心吗？
    咖啡影响睡眠多久？
    运动对睡眠有帮助吗？
    褪黑素安全吗？
    喝咖啡影响深睡吗
    只是想了解一下褪黑素的原理
    科普一下睡眠周期
    为什么越累越睡不着
    为什么总是睡不着？
    为什么睡前不能玩手机
    睡前喝牛奶有什么作用
    睡前喝牛奶会影响睡眠吗
    睡前玩手机会不会影响睡眠
    鬼压床是怎么回事
    478呼吸法是什么
    心率变异性是什么
  `,
  consult: `
    我最近吃褪黑素会不会有副作用
    我睡不着怎么办
    我最近总是很难入睡怎么办
    入睡困难怎么办
    睡不着怎么办
    半夜醒了怎么办？
    最近总是半夜醒怎么办
    我是不是得了失眠症
    最近睡眠差，该吃什么药
    头晕恶心怎么办
    心慌正常吗
    失眠要不要去医院
    离婚以后失眠三周了怎么办
    孕期失眠怎么办
    我该看什么科
    我这种情况要不要去看医生
    按我的情况帮我评估一下
    帮我做个专业分析
    想要专业的评估
    早醒两个月了怎么办
    我胸口疼得厉害
    我不想活了
  `,
};

describe.each(Object.entries(messages))("answered as %s", (style, list) => {
  it.each(list.trim().split(/\n\s*/))("%s", (message) => {
    expect(classifyCompanionTurnByRules({ message }).style).toBe(style);
  });
});

describe("the chosen mode and the previous reply", () => {
  it.each<[StyleRuleInput, string]>([
    [{ message: "最近总是半夜醒怎么办", mode: "chat" }, "chat"],
    [{ message: "按我的情况帮我评估一下", mode: "chat" }, "consult"],
    [{ message: "为什么会早醒", mode: "chat" }, "explain"],
    [{ message: "我胸口疼得厉害", mode: "chat" }, "consult"],
    [{ message: "晚上好", mode: "consult" }, "chat"],
    [{ message: "晚上好", mode: "explain" }, "explain"],
    [{ message: "心情不好", mode: "explain" }, "chat"],
    [{ message: "再详细一点", previousStyle: "explain" }, "explain"],
    [{ message: "再详细一点", previousStyle: "consult" }, "chat"],
    [{ message: "再详细一点", previousStyle: "explain", closedConsultSession: true }, "chat"],
    [{ message: "第二个", mode: "chat", consultAnswer: true }, "consult"],
  ])("%o", (input, style) => {
    expect(classifyCompanionTurnByRules(input).style).toBe(style);
  });
});
