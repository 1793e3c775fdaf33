/*
 * Holds the fixed catalogue of pressure monsters and the lines shown while one is cut. The ids are
 * the keys under which smashes are stored, so a renamed id would lose its count. The first entry
 * is also the fallback of the lookup: null, undefined and unknown ids all give ddl. An accent has
 * to stay a six-digit hex colour, because the picker appends two digits for the opacity, as in
 * #E07A5F66. The coach lines are chosen by position: of the six, cut 5 gets the second, cut 10 the
 * third and cut 30 the first.
 */
import beltpede from "@assets/garden/beltpede-v2.webp";
import drillbeast from "@assets/garden/drillbeast-v2.webp";
import insomniEye from "@assets/garden/insomni-eye-v2.webp";
import kpicard from "@assets/garden/kpicard-v2.webp";
import meetmollusk from "@assets/garden/meetmollusk-v2.webp";
import overtimeOcto from "@assets/garden/overtime-octo-v2.webp";
import paperDragon from "@assets/garden/paper-dragon-v2.webp";
import scopefox from "@assets/garden/scopefox-v2.webp";
import stampbeast from "@assets/garden/stampbeast-v2.webp";
import tapeSnail from "@assets/garden/tape-snail-v2.webp";
import unreadJelly from "@assets/garden/unread-jelly-v2.webp";
import type { PressureMonster } from "./types";

/** Each stands for one everyday source of pressure. The garden's pests keep this order, too. */
export const PRESSURE_MONSTERS: readonly PressureMonster[] = [
  {
    id: "ddl",
    name: "戳戳兽",
    tagline: "日历身体，右臂长出巨大红胶印章",
    blurb: "催稿、截稿、红戳催命的化身。划它泄掉「又被催」的紧绷。",
    accent: "#E07A5F",
    art: stampbeast,
    zoneLines: {
      head: ["红戳砸到脑门！", "页角卷起来了"],
      belly: ["又催……", "印章烫了一下"],
      feet: ["DDL 在晃", "日历脚打滑"],
    },
    crackLine: "日历裂了，光从缝里漏出来。",
    sealLine: "戳戳兽先锁进保险箱。",
  },
  {
    id: "message_storm",
    name: "未读潮",
    tagline: "聊天气泡水母，触须是消息线",
    blurb: "未读红点与气泡潮水。划它，让消息先退潮，今晚先睡。",
    accent: "#6BB6FF",
    art: unreadJelly,
    zoneLines: {
      head: ["叮！", "伞盖又胀大了"],
      belly: ["未读在晃", "气泡漏了一点气"],
      feet: ["触须缠成团", "消息线打结"],
    },
    crackLine: "气泡漏气了，潮水退下去。",
    sealLine: "未读潮封存。明天再拆。",
  },
  {
    id: "rumination",
    name: "复读蜗",
    tagline: "磁带壳蜗牛，触角是音量旋钮",
    blurb: "脑子里循环播放的「万一呢」。划停复读，把念头先关机。",
    accent: "#9B7EDE",
    art: tapeSnail,
    zoneLines: { head: ["复读中……", "旋钮拧歪了"], belly: ["再想一下", "万一呢？"], feet: ["磁带打结", "壳里咔咔响"] },
    crackLine: "磁带绞成光丝，复读停机。",
    sealLine: "复读蜗关机。今晚不续播。",
  },
  {
    id: "overtime_octopus",
    name: "工时章鱼",
    tagline: "皱衬衫松领带，触手挂着咖啡杯",
    blurb: "加班、加会、加半小时的触手怪。划它，把工时先收回来。",
    accent: "#3D9B8F",
    art: overtimeOcto,
    zoneLines: {
      head: ["领带更歪了", "再加半小时"],
      belly: ["咖啡洒了", "触手晃了晃"],
      feet: ["工时被拽走", "鞋都没脱"],
    },
    crackLine: "触手缩回，抱成一团。",
    sealLine: "工时章鱼收进柜。",
  },
  {
    id: "insomnia_watcher",
    name: "守夜瞳",
    tagline: "软绒大眼睛，举秒表当灯笼",
    blurb: "盯着时间、数着失眠的眼睛。划它，让秒表先歇一歇。",
    accent: "#C9A227",
    art: insomniEye,
    zoneLines: {
      head: ["别盯着时间", "眼皮打架了"],
      belly: ["你又醒了", "它在数你"],
      feet: ["秒表在走", "灯笼晃了一下"],
    },
    crackLine: "秒表停了，眼睛乖乖眯上。",
    sealLine: "守夜瞳下班。你不用被盯着睡。",
  },
  {
    id: "revision_18",
    name: "改稿龙",
    tagline: "便利贴叠成的短龙，订书器是牙",
    blurb: "「再改一版」叠成的纸龙。划它，把第十八版先归档。",
    accent: "#D4845A",
    art: paperDragon,
    zoneLines: {
      head: ["第十八版！", "角上的长尾夹掉了"],
      belly: ["再改一版……", "纸鳞哗啦响"],
      feet: ["翼折成纸飞机", "稿纸拖地"],
    },
    crackLine: "纸页纷飞，塌成一摞可归档的稿。",
    sealLine: "改稿龙归档。不是你本人。",
  },
  {
    id: "meet_mollusk",
    name: "会海螺",
    tagline: "视频框叠成壳，额前挂着静音键",
    blurb: "连环会议、开麦乌龙的替身。划它，把议程先沉底。",
    accent: "#5B8DEF",
    art: meetmollusk,
    zoneLines: {
      head: ["你开麦了吗？", "静音键烫手"],
      belly: ["下个会叠上来了", "议程在转圈"],
      feet: ["会议室打滑", "摄像头还亮着"],
    },
    crackLine: "视频框碎成光点，会海退潮。",
    sealLine: "会海螺离线。今晚不开麦。",
  },
  {
    id: "drill_beast",
    name: "题山兽",
    tagline: "书包鼓成山，拉链嘴里塞着卷子",
    blurb: "作业堆、练习册、明天要交的替身。划它，题山先放平。",
    accent: "#4A90A4",
    art: drillbeast,
    zoneLines: {
      head: ["还有三页！", "橡皮屑飞起来"],
      belly: ["书包更沉了", "卷子卡住了"],
      feet: ["鞋带缠着笔", "题山晃了晃"],
    },
    crackLine: "卷子飘散，书包瘪下去。",
    sealLine: "题山兽收进抽屉。明天再打开。",
  },
  {
    id: "kpi_crab",
    name: "红线蟹",
    tagline: "壳是仪表盘，指针卡在红区",
    blurb: "指标、红线、周报压力的替身。划它，让指针先松一格。",
    accent: "#E85D4C",
    art: kpicard,
    zoneLines: {
      head: ["红线又涨了", "指针发抖"],
      belly: ["达标还差一截", "图表夹手"],
      feet: ["横比竖比", "蟹螯松开一点"],
    },
    crackLine: "仪表盘裂开，红线淡下去。",
    sealLine: "红线蟹入库。数字不是你。",
  },
  {
    id: "belt_pede",
    name: "传送蜈",
    tagline: "传送带身子，背着一串待盖章零件",
    blurb: "流水线、节拍、停不下来的替身。划它，让传送带先停一拍。",
    accent: "#C4A035",
    art: beltpede,
    zoneLines: {
      head: ["节拍又催了", "安全帽歪了"],
      belly: ["零件卡住", "辊轮还在转"],
      feet: ["履带打滑", "下一站在等"],
    },
    crackLine: "履带松开，零件滚成安静的一堆。",
    sealLine: "传送蜈下线。今晚不赶拍。",
  },
  {
    id: "scope_fox",
    name: "加需狸",
    tagline: "礼貌笑脸，尾巴尖是公文包，举着空白需求泡",
    blurb: "「先上线再说」「就加一个小需求」的替身。划它，把范围先封住。",
    accent: "#E8A87C",
    art: scopefox,
    zoneLines: {
      head: ["就一点点……", "笑得更礼貌了"],
      belly: ["需求泡鼓起来", "范围又漂了"],
      feet: ["公文包拖地", "尾巴尖敲敲"],
    },
    crackLine: "需求泡瘪掉，范围线画死了。",
    sealLine: "加需狸先回邮件箱。不是你欠它。",
  },
];

/** One that only a newer build knows looks like the first. */
export const getPressureMonster = (id: string | null | undefined): PressureMonster =>
  PRESSURE_MONSTERS.find((monster) => monster.id === id) ?? (PRESSURE_MONSTERS[0] as PressureMonster);

/** What Velmo says while the user cuts. */
export const VELMO_COACH_LINES: readonly string[] = [
  "切的是沉，不是人。",
  "这一刀结实。",
  "先切完再睡。",
  "怪在裂，你还在。",
  "可以随时封存。",
  "够了就收，别追着切。",
];
/**
 * Takes the place of the coach line when the cutting pauses: in the tests it is there 4.6 seconds
 * after the eighth cut, when the monster's speech has gone as well. It stands apart from the coach
 * lines because those are chosen by the number of cuts; as one more entry in that list it would
 * turn up in the middle of the cutting, and could shift which cut gets which line.
 */
export const VELMO_IDLE_PROMPT = "继续划，还是够了？";
