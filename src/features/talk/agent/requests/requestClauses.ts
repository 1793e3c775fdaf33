import { plainText } from "@/core/plainText";

const QUOTED = /“[^”]*”|「[^」]*」|『[^』]*』|"[^"]*"/g;
const SEPARATORS = /[，,；;。！？?!\r\n]+/;
/** Many put a space where others put a comma. */
const SPACE_AS_COMMA = /(?<=\p{Script=Han})\s+(?=\p{Script=Han})/u;
const REPORTS_OR_EXAMPLES = /(?<!再)说\s*[:：]?$|^(?:例如|比如|如果|假如|假设|要是)$/;
/** "你" stays where it asks after Velmo itself: "did you sleep". */
const COURTESY =
  /^(?:(?:velmo|请问|请你|请|麻烦|能不能|可不可以|是否可以|可以|能否|能|我想要|我想|帮我|给我|你(?!睡|昨|最近)|那(?![个些种么天晚年时])就?|顺便|(?:还有|另外)(?=把|[放播关调])|先|再|(?:还是|要不)(?=[放播听打开来换]))\s*)+/i;
/** When, or that one wants it: "tonight", "now I'd like". */
const WHEN = "今晚|今夜|今天晚上|晚上|现在|这会儿|马上|临?睡前|睡觉前";
const WISH = new RegExp(`^(?:(?:(?:我|${WHEN})*(?:想要?|要)|${WHEN})\\s*)+`);

const READ_AND_EXPLAIN =
  /^([\s\S]+?)[，,。；;]?\s*(?:然后|再|并|也)(?:给我|帮我)?(?:(?:讲讲|解释|说明)(?:一下)?|说说)\s*(\S[\s\S]*)$/;

/** "Note this down" says what only together with the words beside it. */
const NOTES_ONLY = /^(?:请|麻烦|你|帮我)*记(?:[录下住]|一下)(?:一下|下?来)?吧?$/;

/** Without what follows "he said" or "for example". */
function ownPieces(text: string, separators: RegExp): string[] {
  const pieces = text.split(separators).map((piece) => piece.trim());
  const beside = (index: number) => pieces[index + 1] || pieces.slice(0, index).join("");
  return pieces
    .map((piece, index) => (NOTES_ONLY.test(piece) ? piece + beside(index) : piece))
    .filter((_, index) => !REPORTS_OR_EXAMPLES.test(pieces[index - 1] ?? ""));
}

/**
 * The parts of a message that may be requests: without quotations, reported speech, examples and polite openings. One
 * that begins with a time or a wish follows a second time without: "今晚任务" is a request whole, "今晚放雨声" is not.
 */
export function explicitRequestClauses(text: string): string[] {
  return ownPieces(plainText(text).replace(QUOTED, " "), SEPARATORS)
    .flatMap((piece) => [...new Set([piece, ...ownPieces(piece, SPACE_AS_COMMA)])])
    .map((piece) => piece.replace(COURTESY, ""))
    .flatMap((clause) => [...new Set([clause, clause.replace(WISH, "").replace(COURTESY, "")])])
    .filter(Boolean);
}

const TAKEN_BACK = /^[\s\S]+[，,。.！!？?；;\s…](?:唉|哎|嗯|还是)*算了(?![一下算命卦账笔])(?:吧|不用了)?/;
/** "Goodbye, weekly report" is glad to be rid of it. */
const TAKES_LEAVE = /(?<=再见|拜拜|永别)了?[，,。！!~\s]*(?:我的)?(?:睡眠)?(?:周报|报告|任务|故事)(?=$|[，,。！!~\s])/;
/** "A story, oh, never mind, it's late" asks for nothing that stands before 算了. */
export const withoutTakenBack = (text: string): string => text.replace(TAKEN_BACK, "算了").replace(TAKES_LEAVE, "");

/** "Show me last night, then explain deep sleep": what to read, and the question about it. */
export function splitReadAndExplainRequest(text: string): { read: string; question: string } | null {
  const [, read = "", question = ""] = READ_AND_EXPLAIN.exec(text) ?? [];
  return read.trim() && question ? { read: read.trim(), question: question.trim() } : null;
}
