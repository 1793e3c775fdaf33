import * as words from "./safetyVocabulary";

/** What a whole sentence tells about the danger words in it. */
interface Sentence {
  isFiction: boolean;
  /** Retells a film, the news, a text. */
  isRetold: boolean;
  isStudyOrMedia: boolean;
  isPast: boolean;
  /** Says itself that it has passed. */
  isOver: boolean;
  /** Comes again and again, without a word of now. */
  isHabit: boolean;
}

export interface Clause {
  text: string;
  sentence: Sentence;
  /** "told": the words are part of a dream; "had": a dream was mentioned, and they may be. */
  dream: "none" | "had" | "told";
}

const SENTENCE_END = /[。!?;\n]+/u;
const CLAUSE_END = /,|但是|(?<!喘)不过|然而|可是|但(?=现在|我|他|她|仍|还)/u;

function readSentence(text: string): Sentence {
  const goesOn = words.GOES_ON.test(text);
  return {
    isFiction: words.FICTION.test(text),
    isRetold: words.RETOLD.test(text),
    isStudyOrMedia: words.STUDIES_AND_MEDIA.test(text),
    isPast: !goesOn && words.PAST.test(text),
    isOver: !goesOn && text.search(words.RESOLVED) >= 0,
    isHabit: words.HABIT.test(text) && !words.NOW.test(text),
  };
}

/** The clauses of a message, each with its sentence and with what is known of a dream that is being told. */
export function* readClauses(message: string): Generator<Clause> {
  const isDiary = words.DREAM_DIARY.test(message);
  let dream: Clause["dream"] = "none";
  for (const part of message.split(SENTENCE_END)) {
    const sentence = readSentence(part);
    for (const text of part.split(CLAUSE_END)) {
      if (isDiary || words.DREAM_TOLD.test(text)) dream = "told";
      else if (words.AWAKE.test(text)) dream = "none";
      else if (words.DREAM_HAD.test(text)) dream = "had";
      yield { text, sentence, dream };
    }
    if (dream === "told") dream = "had";
  }
}
