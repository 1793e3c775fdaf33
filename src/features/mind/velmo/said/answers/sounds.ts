/**
 * What she says where she isn't sure what kind of thing it was: a sound or a few words that a friend lets fall while he listens.
 * Each list is for as much as is certain.
 */
export const SOUNDS = {
  /** Somebody is sad, or afraid. */
  grave: ["唉。", "嗯，我在。", "我在呢。", "嗯，我听着。", "哎。", "唉，你说。"],
  /** Somebody may be, or has been this evening. */
  quiet: ["嗯。", "哎。", "嗯，这样。", "嗯嗯。", "是啊。", "噢。", "嗯，听着呢。", "哦，这样。"],
  /** Something went wrong. */
  trouble: ["哎哟。", "哎呀。", "够呛。", "真够受的。", "这叫什么事。", "真要命。", "哎哟喂。", "啧，真是。"],
  /** It was odd, or good, or dear. */
  light: ["有意思。", "哈，有你的。", "哈，是嘛。", "哈，还有这样的。", "真有意思。", "哈，真的啊。"],
  /** He has something else to do. */
  going: ["好。", "嗯，好。", "行。", "嗯，不急。", "好嘞。", "去吧。"],
  /** He may want to know something. */
  asked: ["嗯，你觉得呢？", "这我得想想。", "说不好。你说呢？", "问住我了。", "我也在想。", "不好说啊。"],
  /** A word or two, in the midst of a tale. */
  short: ["嗯。", "嗯嗯。", "哦。", "哦？", "是嘛。", "噢，这样。", "嗯，这样。", "哟。"],
  /** Anything else, good or bad. */
  any: [
    "哦哟。",
    "真的啊。",
    "哟。",
    "嚯。",
    "还能这样。",
    "哎哟。",
    "还有这么回事。",
    "啊，真的？",
    "有这样的事。",
    "好家伙。",
    "这可真是。",
    "哦，这样。",
    "哟，是嘛。",
  ],
} as const;
