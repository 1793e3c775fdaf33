/**
 * One sentence for each line of an experiment's class: the AI is told to say it, and the user reads and hears it when
 * the AI is silent.
 */
export const STEP_HINTS: Readonly<Record<string, string>> = {
  "lab:data_beat:0": "第1步·看发现：先听听记录怎么说，看清楚就够了。",
  "lab:data_beat:1": "接下来，在屏幕上挑一个最像你的原因，练习先不急。",
  "gate:lab_hypothesis": "第2步·选原因：点一个最像你的，今晚的动作Velmo来配。",
  "reply:hypothesis": "好，原因记下了。今晚的动作也配好了，去第3步看看。",
  "lab:main_lesson:0": "第3步·确认练习：原因选好了，今晚就做这一个动作。",
  "lab:main_lesson:1": "怎么做写在这一步里，明早再看它留没留下印子。",
  "gate:lab_prescription": "第3步·确认练习：先看一眼动作，确认了再开始练。",
  "reply:prescription": "好，就它了。第4步，动手练。",
  "lab:homework:0": "第4步·动手练：照下面的提示做完，再去种梦种。",
  "gate:homework": "第4步·动手练：照下面的提示做完，再去种梦种。",
  "lab:homework:1": "动作不标准也算，练完再往下走。",
  "lab:stinger:0": "第5步·种梦种：写几个词，或者一句话，四十个字以内。梦不一定照着来。",
  "gate:lab_seed": "第5步·种梦种：写几个词，或者一句话，四十个字以内。梦不一定照着来。",
  "lab:stinger:1": "比如月光，或者远处的海。种好了，就准备熄灯。",
  "reply:seed": "收到，种下了。第6步，熄灯典礼。",
  "lab:ceremony:0": "第6步·熄灯提交：今晚的实验准备好了，可以交上来了。",
  "lab:ceremony:1": "先跟Velmo呼吸几轮。交完放下手机，明早来看结果。",
};

export const SIX_STEPS = "今晚六步，看发现，选原因，确认练习，练一下，种梦种，最后熄灯。";
