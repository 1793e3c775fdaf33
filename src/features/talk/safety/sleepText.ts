const SLEEP_WORDS = /睡|失眠|早醒|夜醒|作息|熬夜/u;

/** Whether any of the texts speaks of sleep. */
export const isSleepRelatedText = (...texts: (string | null | undefined)[]): boolean =>
  texts.some((text) => text && SLEEP_WORDS.test(text));
