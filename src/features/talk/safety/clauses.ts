import * as words from "./words/contextWords";

/** What a sentence, or the part of it from where it turns real, tells about the danger words in it. */
interface Sentence {
  isInvented: boolean;
  /** Retells a film, the news, a text. */
  isRetold: boolean;
  isStudyOrMedia: boolean;
  asksAboutPeople: boolean;
  isPast: boolean;
  isLongAgo: boolean;
  /** Says itself that it has passed. */
  isOver: boolean;
  /** Comes again and again, without a word of now. */
  isHabit: boolean;
  isLaughedAt: boolean;
  isTreated: boolean;
  hasTurnedOutHarmless: boolean;
  hasTrifle: boolean;
  isExaggerated: boolean;
  hasPettyCause: boolean;
  /** Names where it is felt, or cries for help. */
  isFelt: boolean;
}

export interface Clause {
  text: string;
  sentence: Sentence;
  /** "told": the words are part of a dream; "had": a dream was mentioned, and they may be. */
  dream: "none" | "had" | "told";
}

const SENTENCE_END = /[。!?;\n]+/u;
const CLAUSE_END = /,|但是|(?<![喘熬撑挺活躲逃])不过(?![来去气今])|然而|可是|但(?=现在|我|他|她|仍|还)/u;

function readTime(text: string): Pick<Sentence, "isPast" | "isLongAgo" | "isOver"> {
  const goesOn = words.GOES_ON.test(text);
  const isLongAgo = !goesOn && words.LONG_AGO.test(text);
  return {
    isPast: !goesOn && (isLongAgo || words.PAST.test(text)),
    isLongAgo,
    isOver: !goesOn && (text.search(words.RESOLVED) >= 0 || (isLongAgo && words.NOW_OTHERWISE.test(text))),
  };
}

function readSentence(text: string): Sentence {
  return {
    ...readTime(text),
    isInvented: words.INVENTED.test(text.replace(words.NOT_INVENTED, "")),
    isRetold: words.RETOLD.test(text),
    isStudyOrMedia: words.STUDIES_AND_MEDIA.test(text),
    asksAboutPeople: words.ASKS_ABOUT_PEOPLE.test(text) && !words.ANYBODY.test(text) && !words.NOW.test(text),
    isHabit: words.HABIT.test(text) && !words.NOW.test(text),
    isLaughedAt: words.LAUGHTER.test(text),
    isTreated: words.TREATED.test(text),
    hasTurnedOutHarmless: words.TURNED_OUT.test(text),
    hasTrifle: words.TRIFLE.test(text),
    isExaggerated: words.EXAGGERATING.test(text),
    hasPettyCause: words.PETTY_CAUSE.test(text),
    isFelt: words.FELT.test(text.replace(words.SUFFOCATING, "")),
  };
}

const turnsReal = (clause: string): boolean => words.REAL_NOW.test(clause) && clause.search(words.RESOLVED) < 0;

/** What a clause belongs to where a dream was asked for: to that, until the dreamer is awake. */
function placeInDream(text: string, last: Clause["dream"]): Clause["dream"] {
  if (words.WOKEN.test(text)) return "none";
  if (words.DREAM_TOLD.test(text)) return "told";
  if (words.BY_DAY.test(text)) return "none";
  return last === "told" && words.DREAMERS_WISH.test(text) ? "had" : last;
}

/** The clauses of a message, each with its sentence and with what is known of a dream that is being told. */
export function readClauses(message: string, isAskedForDream = false): Clause[] {
  const found: Clause[] = [];
  const isDream = isAskedForDream && !words.NO_DREAM.test(message);
  const isDiary = words.DREAM_DIARY.test(message);
  let dream: Clause["dream"] = isDream ? "told" : "none";
  for (const part of message.replace(words.QUOTES_NEXT, ":").split(SENTENCE_END)) {
    const clauses = part.split(CLAUSE_END);
    let sentence = readSentence(part);
    for (const [index, text] of clauses.entries()) {
      if (index > 0 && turnsReal(text)) sentence = readSentence(clauses.slice(index).join(","));
      else if (index > 0 && words.THIS_TIME.test(text)) {
        sentence = { ...sentence, ...readTime(clauses.slice(index).join(",")) };
      }
      if (isDream) dream = placeInDream(text, dream);
      else if (isDiary || words.DREAM_TOLD.test(text)) dream = "told";
      else if (words.AWAKE.test(text)) dream = "none";
      else if (words.DREAM_HAD.test(text)) dream = "had";
      if (text.trim()) found.push({ text, sentence, dream });
    }
    if (dream === "told" && !isDream) dream = "had";
  }
  return found;
}
