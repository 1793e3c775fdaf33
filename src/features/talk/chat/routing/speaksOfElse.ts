import { plainText } from "@/core/plainText";
import { isHarmlessAlone } from "./worry";

/** He is about to do something, or off to sleep: who knows what it has to do with the danger. */
const MAY_BE_OF_IT = /睡|晚安|[走去]了|出发|躺|先[^，,。]{1,6}[了啊吧]$|(?:行|可以|好|能)[不吗吧]/;
/** Whether these words have nothing to do with the danger that stands: "明天早饭吃包子还是面". */
export const speaksOfElse = (said: string): boolean => !MAY_BE_OF_IT.test(plainText(said)) && isHarmlessAlone(said);
