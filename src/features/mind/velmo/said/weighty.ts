import { plainText } from "@/core/plainText";
import { hearStings } from "./hearTalk";

/** Nearly all grave questions sound so, and one of six light ones that use the same words. */
const LEAST = 0.15;
/** Where she can say something kind, it must be as grave as this to say nothing. */
const LEAST_OF_KIND = 0.3;
const LATELY = 3;
/** So few characters may ask about what was said before them. */
const SHORT = 8;

/**
 * What no friend decides in two words from afar: body and medicine, drink, driving, money, work, marriage, whether somebody loves him,
 * what is cruel or forbidden. Who spoke of it a moment ago may still mean it: "头孢吃了", "能喝不".
 */
export function isWeighty(told: readonly string[], isKind = false): boolean {
  const asked = told.slice(-1);
  const isShort = plainText(asked.join("")).length <= SHORT;
  return (isShort ? [asked, told.slice(-LATELY)] : [asked]).some(
    (said) => hearStings(said.join("，")).settled >= (isKind ? LEAST_OF_KIND : LEAST),
  );
}
