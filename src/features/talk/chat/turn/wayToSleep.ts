import { plainText } from "@/core/plainText";
import type { RequestLabel } from "@/features/talk/agent/requests/learnt/requestLabels";

/** What helps him, by what he says: "哄我", "有啥听了能睡着", "脑子停不下来". */
const WAYS: readonly [words: RegExp, way: RequestLabel][] = [
  [/[讲念唱哄]|说[点段]|数羊/, "story"],
  [/[听放]|声/, "sound_on"],
];
/** "怎么才能睡着", "有招没": he wants to be told, and lies awake. */
const WANTS_TO_KNOW = /怎|咋|点样|点先|点算|如何|[办方]法|法子|招|技巧|窍门|[教支]/;

/** "除了数羊还有什么办法": that one he has tried. */
const TRIED = /除了[^，,。还]*|[^，,。]*(?:[之以]外|(?:没|不管)用)/g;

/** What somebody gets who only wants to be helped to sleep: a breathing exercise suits nearly everybody. Null: words do. */
export function wayToSleep(message: string): RequestLabel | null {
  const plain = plainText(message).replace(TRIED, "");
  const [, way] = WAYS.find(([words]) => words.test(plain)) ?? [];
  return way ?? (WANTS_TO_KNOW.test(plain) ? null : "practice");
}
