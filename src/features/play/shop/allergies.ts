import { plainText } from "@/core/plainText";
import { getMemoriesSync } from "@/features/mind/memory/memoryState";
import { OTHER } from "@/features/talk/safety/words/vocabulary";
import type { ShopProduct } from "./types";

const CLAUSE_END = /[,。；;!?\s]+/;
/** What is said before "allergic": "I, to lavender, badly". */
const ALLERGIC = /^(.*?)(?:都|也|很|会|就|是|特别|非常|严重|有点儿?|[轻重]度)*(?:过敏|敏感)/;
/** The matter stands behind these: "if I so much as smell lavender". */
const BEFORE_IT = /.*(?:对|[闻碰吃喝用沾摸](?:到|了|过)?)/;
const PERSON = /^(?:[我俺咱]|本人|自己|从小|天生|一直|这个?人|有|是|家|的)+|我$/g;
/** Who lives with him breathes the same air. */
const WHOSE = new RegExp(`^(?:${OTHER})+`);
/** "I can't smell it", "if I smell it I sneeze": an allergy without its name. */
const CANT_BEAR = /(?:[闻碰吃喝用沾]不(?:了|得)|受不了)(.+?)(?:的?味道?|的?气味)?$/;
const REACTS = /[闻碰吃喝用沾](?:到|了|过|着)?([^就]+)就.*(?:喷嚏|疹|痒|喘|恶心|[头鼻]|难受|不舒服)/;
const AND = /还有|[和跟与、及]/;
/** "My skin is allergic" doesn't say to what. */
const NO_MATTER = /^(?:皮肤|鼻子?|眼睛?|喉咙|体质|药物|季节性?|什么|东西)?$/;
/** Who is woken by light or sound needs the mask and the earplugs; and "not allergic to peanuts" is no allergy. */
const IS_NONE = /(?:光线?|亮|声音?|噪音|响动|动静|温度|^[冷热]|不)$/;

function allergiesIn(text: string): string[] {
  return plainText(text)
    .toLowerCase()
    .split(CLAUSE_END)
    .flatMap((clause) => {
      const [, matter] = ALLERGIC.exec(clause) ?? REACTS.exec(clause) ?? CANT_BEAR.exec(clause) ?? [];
      return matter?.replace(BEFORE_IT, "").split(AND) ?? [];
    })
    .map((matter) => matter.replace(PERSON, "").replace(WHOSE, ""))
    .filter((matter) => !NO_MATTER.test(matter) && !IS_NONE.test(matter));
}

/** What the user had Velmo remember to be allergic to. */
export const keptAllergies = (): string[] =>
  getMemoriesSync()
    .filter(({ source }) => source === "user")
    .flatMap(({ text }) => allergiesIn(text));

/** Those of the products that hold nothing of the kind. */
export function withoutAllergens(products: readonly ShopProduct[]): ShopProduct[] {
  const allergies = keptAllergies();
  return products.filter(({ name, summary, description, details }) => {
    const text = [name, summary, description, ...details].join(" ").toLowerCase();
    return !allergies.some((matter) => text.includes(matter));
  });
}
