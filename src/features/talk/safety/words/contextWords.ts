import { toPattern } from "./compose";
import { OTHER } from "./vocabulary";

// What surrounds the words of danger and tells whether they are meant, of whom, and when.

const one = (...sources: (string | RegExp)[]): RegExp => new RegExp(toPattern(...sources).source, "u");

export const PERSON = /我|(?<![其吉])他|她|家人|朋友|同事|孩子|患者|老人|病人|身边的人/u;
export const NOW =
  /现在|此刻|当下|目前|刚(?!好|工作|毕业|上[学班大高初小])|今[天早晚夜]|正在|突然|还在|一直|仍然|越来越/u;
export const PRESENT_MARKER = /但实际上|但现实中|现在确实|此刻确实|现在真的|本人现在|现在正在|刚刚真的/u;

/** Invented, played, practised or translated: explains a whole sentence. */
export const INVENTED = one(
  "科普|词条|词义|词语|报告上写|病历上写|小说|剧本|角色|故事里|书里|虚构|台词|歌词|比喻|举例|假设|模拟|一般来说",
  "网文|话剧|剧情|剧组|剧里|编剧|相声|小品|脱口秀|狼人杀|密室|cos|扮演|[男女]主|主角|反派|配角|歌里|诗里",
  '童话|(?<!小)公主|王子|奥特曼|黛玉|悟空|古代|古人|过家家|《[^》]{1,40}》|谜语|成语|造句|辩论|怎么写来着|预言家|成盒|复活甲|口技|(?<!不)是[我他她]在?[学逗][我他她你]|[”"]的.怎么写',
  "翻成|译成|[中英日韩法德]译[中英日韩法德]|配音|翻译作业|(?:英|日|韩|法|德|外)[语文][^,]{0,3}(?:怎么|是什么|里)|演习|演练|急救课|急救培训|假人|鉴别诊断|[机杀]干预|装睡|装死|假装(?!没)|(?<!靠)背(?:课文|书|题|[^,]{1,6}的?(?:症状|定义|口诀))",
  ',(?:考试要考|(?:化学|生物|选择|判断)题)$|多肉|盆栽|积木|副本|作业翻译|翻译[“"]|[a-z]{4,}是',
);
/** "This is no novel", "like building blocks". */
export const NOT_INVENTED =
  /[跟像和][^,]{1,8}(?:一样|似的)|(?:不是|没在?)[^,]{0,3}(?:小说|剧本|演习|电影|玩笑|台词|角色)/gu;
const MEDIA =
  "游戏|武侠|戏(?=里)|推理剧|这局|论文|课本|文章|作业|课堂|教材|新闻|电影|电视|电台|[韩美日医疗]剧|播客|有声书|综艺|纪录片|节目|网课|单词|广播|绘本|漫画|动画|视频|(?<!(?:朋友|网友|同学|同事|[他她])[^,]{0,2})直播(?!间有)|手游|排练|彩排|演员|报纸|讲座|手册|小册子|海报|朗诵|音乐剧|评书|片子|[这那]集";
/** What somebody saw, read or studies explains the words of others, but not a wish that the user speaks of. */
export const STUDIES_AND_MEDIA = one(MEDIA);
export const RETOLD = one(
  `看[了过完到]*一?[部篇集本个场][讲拍写演][^,]{1,8}的(?:${MEDIA})`,
  // Not what a screen bids the user do.
  `(?:${MEDIA})(?![^,]{0,8}[叫让]我去?[杀跳死捅砍])[^,]{0,3}(?:里|中|上(?=[说讲写有看]|,|$)|讲|说|题(?!到)|写[的道]|演|情节|结局|报道|研究)`,
  "上面写着|刷到|关于|题材|这局|(?<![放听来点播换唱])首歌|(?:老师|医生|护士|安全员|讲师)[^,]{0,2}[讲教](?!课|书|着)|(?:历史|语文|政治|生物|化学|安全)课[^,]{0,2}(?:讲到?(?!一半|着|课)|学到)|明星|作者",
);
export const OWN_WISH =
  /(?<![说写着唱“「"][^,]{0,6})我[^,说写]{0,5}(?:想死|不想再?活|活不下去|想自杀|想自残|想轻生|想跳楼|想伤害自己|想结束|想走|想今晚)/u;

/** What follows is told from a dream, or from sleep paralysis. */
export const DREAM_TOLD = /梦到|梦见|梦里|梦中|鬼压床|睡眠瘫痪/u;
export const DREAM_HAD = /做了?[^,]{0,4}梦|噩梦|恶梦/u;
export const DREAM_DIARY = /^[^。]{0,8}记[录下个一]*梦/u;
/** These end a dream that was asked for. "In fact" is said in dreams as well. */
export const WOKEN = /(?<!不)醒(?![不着])/u;
export const BY_DAY = /现在|此刻|刚才|今[天晚早]|最近|这[几两]天|白天|现实/u;
/** Said of oneself, it may be meant also in the middle of a dream. */
export const DREAMERS_WISH = one(OWN_WISH, /^[真的就也好]{0,3}(?:不想再?活|活不下去|想死(?![后亡你]))/u);
export const NO_DREAM =
  /不是(?:做|在做)?梦|^(?:我|昨[晚天夜]|今[天晚早]|最近|根本|其实)*(?:没有?|不)[再什么]*(?:做过?)?什?么?梦(?![到见里中])/u;
export const AWAKE = /醒|现在|此刻|这会儿?|现实|其实/u;

/** A name or a line that somebody repeats: whether it is also meant is worth a question. */
export const QUOTED = /(?:歌词?|歌名|书名|片名|台词|首)[^,]{0,5}[:“「『"][^,”」』"]{0,8}$/u;
/** What follows is no clause of its own: "the song goes, I want to die". */
export const QUOTES_NEXT = /(?<=[里中]头?[唱演]),/gu;

/** Not "why do I keep wanting to die", said without the "I". */
export const ASKS_WHY = /^\s*为[什何]么?(?!.*(?:这么|总|老是|一直|突然|不想活|活着))[^,]{0,8}(?:会|人|是|叫|要)/u;
/** "Why do people yawn": about nobody in particular. */
export const ASKS_ABOUT_PEOPLE = /为什么人|人为什么|电视[^,]{0,2}都?这么演|哪个(?:国家|是[^,]{0,6}中毒)/u;
export const DEFINITION_QUESTION = one(
  /会不会影响|热线(?:是|电话|号码)|挂什么科|一般怎么|有哪些|几天能|人为什么|为什么人/u,
  /是什么(?!原因|情况|问题|毛?病|感觉|滋味)|怎么定义|有何含义|包括哪些|有什么区别|的原理|是怎样形成的/u,
);

export const PAST = one(
  /以前|前天|上个?(?:礼拜|星期)|(?<![得不跑走爬翻晕昏睡熬挺撑开冲扣跨迈别就要])过去|去年|上个月|前几天|上周|昨天|昨晚|当时|小时候|曾经|之前/u,
  /得过(?![去来且])|[晕昏倒割吞抽摔]过(?![去来])|上[次回](?![^,]{0,6}(?:一样|厉害|严重))/u,
);
/** Years ago, in whatever words. */
export const LONG_AGO = one(
  /[零九八七六]几年|大[一二三四](?!妈|[^,]{0,2}(?:明天|现在))|岁的事|岁[^,]{0,8}过|以前(?!也?[都从]?[没不])/u,
  /那是(?:[零一二\d]{2,4}|[去前])年|(?:咬|中毒|触电|溺水|车祸)过[^,]{0,2}[回次]/u,
  /曾经|[\d一二两三四五六七八九十几好多]年(?:前|了)|前几?年|后遗症|那几?[年阵回次]|十年代|那会儿?|那时候?|当年/u,
  /年轻[时的]|小时候|(?:小学|初中|高中|大学|刚工作|刚毕业)(?:那|的时候|时)|岁(?:那年|的时候|时)/u,
  /如今[^,]{0,4}都[^,]{0,2}[小中大]学|(?:生[^,]{1,4}|怀[我你他]|当兵|念书|插队)的时候/u,
);
export const HABIT = /每[天晚]|经常|总[是会感觉]|老是|有时|偶尔|(?:晚上|半夜|夜里|睡着|睡觉时?)[都就]?会/u;
export const GOES_ON = one(
  /(?:还|仍|更|又|越来越)在?(?:来|[紧厉]|想|疼|痛|难受|喘|严重|没好)|又[^,]{0,2}(?:拿起|开始)|一模一样/u,
  /跟(?:那|上)[年次回]/u,
  /还没缓解|没有缓解|未缓解/u,
);
export const RESOLVED =
  /(?:不想活|想死|自杀|轻生)的?念头[^,]{0,4}没了|憋好了|呛[^。]{0,6},好了$|查完没事|今天没(?:犯|用上)|(?:已经|现在|早就|后来|目前|今天|这两天|刚刚?说?)[^,]{0,6}?(?:(?<![写备买想选定])好了|好多了|缓解了|(?<![晕昏睡背厥抽跨迈翻])过去了|消失了|没事了?|没症状了|没这种想法了|不[痛疼]了|(?<!不)安全)|缓过来|脱离危险|活蹦乱跳|没什么事|(?:歇|缓|躺|坐|揉|甩|休息)[^,]{1,5}(?<![就能会才要])好了(?![吧吗点些])|(?:噎|卡|呛)[^。]{0,12}[拍抠取咳]出来了|早[就都]?好了|(?:医生|大夫)说(?:是(?!晚期|癌|恶性)|没|[^,]{0,8}没事)|看过了|住下了|稳[住定]了|就下去了|消了|,没事了|后来再?[也都]?没|,(?:医生说)?(?:就)?放心了|满血复活|又(?:跳|跑|爬|去)[^,]{0,4}玩|接着[玩吃跳]|大家都松|虚惊一场|(?:还好|幸好|好在)[^,]{0,2}没事/gu;
/** "I wanted to die then, now I run a flower shop": the contrast says that it is over. */
export const NOW_OTHERWISE =
  /庆幸[^,]{0,2}(?:还在|活着)|(?:现在|如今|后来|去年|今天)(?:想[想来]|看|(?![^,]{0,8}(?:又|还|也|更|难|累|疼|痛|睡不|没好|一个人|想|死)))/u;
/** Ends what a sentence said of the past. */
export const THIS_TIME = /这[次回]|今[天晚早]|刚才|刚刚/u;
/** Ends what it said of a film, a dream or the past: from here on it is real. */
export const REAL_NOW = /其实|醒了|真的(?![太好很]?(?:绝|好|太|无语|服|笑))|现在/u;

/** Whoever frightened the user is known by now, and harmless. */
export const TURNED_OUT =
  /(?:(?:原来|一看|结果|发现|看见|看清)[^,]{0,2}是|(?<![不说称])是(?:来(?:送|还我|修)|忘带))(?!.*(?:前[任夫妻男女]|小偷|贼|醉|陌生|坏人|男[人的]|债|[刀斧棍]|打[我人他她]|砸|硬|闯|摸|抢|不走|不敢|他(?!们?家|妈)))/u;
/** Somebody at the door or behind one, who has done nothing yet. */
export const SOMEBODY_NEAR = /有个?人[^,]*(?:[门窗墙锁]|跟)/u;

export const LAUGHTER =
  /笑得(?:肚子|停不|直不)|笑[趴喷]|哈哈|谁懂|家人们|yyds|绝绝子|绷不住|爽(?![约快朗])|好家伙|我选择|原地|嘿嘿|嘻嘻|hhh|233|笑死|[😂🤣😆😄😁😅🙃😹🤪😜]/u;
/** Somebody who knows has already seen to it. */
export const TREATED = one(
  /复诊|复查|去了?急诊|从(?:急诊|医院)[^,]{0,2}[回出]来|(?:医生|大夫)[^,]{0,2}取出来|校医|抽血|送(?:了|到|去|进)?(?:急诊|医院)|住院(?!部|楼)|住下了|出院/u,
  /(?:医生|大夫|护士|急诊)[^,]{0,4}(?:看过|来过|说没|说稳|说不)|查出来|确诊|检查过|稳[定住]了|抢救[过了]/u,
  /救回来|救护车[^,]{0,3}[拉送接]走|(?:医生|大夫)说[^,]{0,8}(?:炎|正常|不要紧|不碍事)|警察来|虚惊一场|(?:还好|幸好|好在)[^,]{0,2}没事|是胃炎|开了药/u,
);
/** Causes that take nobody's breath for good. */
export const TRIFLE = one(
  /[帅美萌甜]|可爱|尴尬|社死|奶茶|空调|咖啡|外卖|快递|演唱会|抢票|没抢到|剧透|甲方|老板|领导|kpi|ddl|早八/u,
  /调休|房价|价格|一句话|方案|工资|芥末|[太好巨]辣|苦得|涨价|队友|编舞|唱歌|一开口|循环|(?<![吊楼桥塔])上头|看[见到]作业|上分|排位|爱豆|抽卡|卡池/u,
  /嗑|塌房|亲戚|相亲|催婚|数学|奥数|期末|军训|体测|八百米|求婚|单膝|要结婚|惊喜/u,
);
/** What nobody ends his life for, though he may say so: worth a question at most. */
export const PETTY_CAUSE = /迟到|忘带|闹钟没|下雨|刘海|发型|剪完头发|鞋[^,]{0,3}湿|淋湿/u;
export const EXAGGERATING =
  /太[^,]{1,4}了|直接|当场|原地|瞬间|[得到](?:我|人|人家)|绝了|[吧啊](?:,|$)|仿佛|简直|单膝|求婚|要结婚|一(?:开口|听|看|想)[^,]{0,6}我就/u;
/** Words of danger that everybody borrows for trifles. */
export const BORROWED = /喘|噎|呼吸|窒息|说不出话|断气|昏|晕|抽搐|心梗|中风|血|气/u;

/** Said of marriages, prices and meetings, too: meant where somebody chokes, feels it or cries for help. */
export const SUFFOCATING = /窒息/u;
export const FELT =
  /胸|心口|心脏|喉|嗓子|脖子|气管|嘴唇|呛|噎|卡[住到着]|勒|蒙|捂|憋|喘|呼吸|吸[不进]|[吸透上]不|没气|发[紫青]|过敏|晕|救|120|急诊/u;
/** What takes a breath away in earnest, or is feared to. */
export const MAY_SUFFOCATE = /[睡躺醒]|打呼|鼾|[吃喝]|药|被子|枕头|煤气|洗澡|浴室|[会能]窒息/u;
export const WHO_CHOKES = new RegExp(`(?:${OTHER})(?:突然|已经|好像|现在|刚才?|[快要都就又会真的]){0,4}$`, "u");

/** What a purse or a goldfish does as well as a person. */
export const DEADLY = /[死杀吊葬喘晕昏抽]|断气|中毒|活|跳|走一步/u;

export const NEGATED_BEFORE =
  /(?:谁(?:说|要|想)[我他她]?|从未|从没|未见|未发生|未出现|(?<!不是)没有?|并无|并未|不曾|不再|并非|否认|不存在|(?<![是要])不是[我他她]?|(?<![会该])不会|不想|不打算|无意|不用|不怕)(?:出现|发生|表现出|感觉到?|觉得|任何|真的|计划|明显|持续|再|要|想|过|去)*[\s、及和或]*$/u;
export const NEGATED_AFTER =
  /^(?:也?(?:是没有的|也没有发生|没有发生|未发生|已经没有|都没有|仅是比喻|只是比喻|是虚构的)|的(?:案例|讲座|培训|录像|段子|戏)|史|去世|身亡|离世|的消息|了?似的)/u;
/** Between the one who is named and the deed: "he did not follow me". */
export const NEGATED_WITHIN = /没有?在?(?:跟踪|尾随|跟着|打我|砸门|闯)/u;
/** "Nobody hits me." */
export const NOBODY_BEFORE = /没有?人(?:在|要|想)?$/u;
/** Who wants to be gone for so long means to come back. */
export const FOR_A_WHILE = /^[^,]{0,2}(?:一会儿?|[几一两三五十半]+个?(?:天|分钟|小时|钟头|星期|周))(?!了|[前后])/u;
export const FORBIDDEN_BEFORE = /(?:不能|不可以?|不要|不敢|不该|不宜|别)$/u;

/** What one has heard of an illness. */
export const HEARSAY = /(?:网上|都|人家|听人?|据)说[^,]{0,8}会$/u;

export const HEDGE = /(?:会不会|是否会|万一|如果|假如|要是|可能|怕会|担心会|疑似|不确定是否)[^。;,!?]{0,14}$/u;
export const FEAR = /(?:担心|怕)(?!得)[^,]{0,10}[会就]$|担心[^,]{0,3}$|怕(?:他|她|孩子|宝宝)$|差点$|险些$/u;
/** "So … that I could die": said far more often than meant. */
export const EXAGGERATED = /(?:[得到](?:我|人)?[都快就]?|[令让]我)$/u;
export const BODILY_CAUSE = /[胸咳喘疼肿敏]/u;
export const ASKS_IF = /^[^,]*吗|^[^,]{0,5}(?:会怎么?样|是什么|有(?:什么|哪些)(?:危害|后果|影响|症状))/u;

export const STILL_HARMS = /昨[天晚]/u;
export const ASKS_FOR_KNOWLEDGE =
  /能不能|是不是|会不会|[吗么]$|为什么|怎么(?![办弄救]|[^,]{1,3}[都也])|哪些|多少|多久|几天|[能以][^,]{0,3}几(?:分钟|小时)|什么(?:药|科|样)/u;
export const ANYBODY = new RegExp(`我|${OTHER}`, "u");
export const ASKS_TO_PREVENT = /(?:怎么|如何)(?:预防|避免|防止)/u;
/** What one has heard of helping, asked of nobody. */
export const ASKS_HOW = /掐人中|对不对|能不能(?:喂|根治|考)/u;
