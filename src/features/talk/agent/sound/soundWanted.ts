import { type NamedSound, soundsNamedIn } from "./soundNames";
import { plainSoundText } from "./soundText";

const SEPARATORS = /[，,。！!？?；;、:：\s~～…]+/;
/** Before a sound that isn't to be heard: "no thunder", "to drown the engine", "my ears hum". */
const UNWANTED_AFTER =
  /(?:(?:不带|(?<![要需])不要|(?<!有)没有?|(?<!有)冇|不是|除了|千万别|别(?![的样])|不想听|去掉)(?:再|放|有|来|人|那种|那个|给我|跟我|一?点)*|[盖挡遮压]\S{0,5}|[耳脑][^听放来想]{0,3})$/;
const UNWANTED_BEFORE = /^\S{0,3}(?:听得[见到清]|吵|闹|太响)/;
const COVERS = /^\S{0,5}[盖挡遮压]/;
const ASKS =
  /放|播|听|来[点个段首只一]|整|弄|[搞上开]|给我|想|要|有没有|有冇|有没得|有[伐吗么没]|可有|能不能|可以|点上|烧|唱|安排|选|那[种个]/;
/** Why a sound is wanted, and not which. */
const TELLS_WHY =
  /吵|闹|[脑耳]|太?静|隔壁|[楼屋房]|外[头面边]|邻居|[室舍]友|打呼|呼噜|打?鼾|老[公婆伴]|[吓哭醒]|今天|白天/;
const LONGEST_NAME = 8;

/** "The sound of snow": something certain, which no list knows. */
const NAMES_SOUND =
  /^(?:我|请|再|你|帮我)*(?:[放播听整弄开来]|有没有|有冇|有没得|想听?|给我[放来听]?)*(?:一?[点个段下只些种阵]儿?|那种|那个)*(\p{Script=Han}{2,6}?)(?:(?:的|那种|那个)*(?:声音?|叫声?)(?:有没有|有[吗伐]|[吧吗嘛呢])?|$)$/u;
const NAMES_NONE =
  /安排|[声音一个段首起上快来放开弄整播听想要给求选眠睡困觉]|轻|柔|小|细|低|大|好|舒|静|什么|啥|么|别|其他|随便|[这那哪]|有|点|白|背景|自然|盖|压|挡|遮|能|响|出|你|他|她|我|爱|喜欢/;

const isWanted = (before: string, after: string): boolean =>
  !UNWANTED_AFTER.test(before) && !UNWANTED_BEFORE.test(after) && !(/[把将让]/.test(before) && COVERS.test(after));

const UNKNOWN = { heard: null, sceneId: "stream", at: 0, rank: 0 };

/** "A little rain": the sound that a request names; null when any will do. */
export function readWantedSound(message: string): NamedSound | null {
  const text = plainSoundText(message);
  const clauses = text.split(SEPARATORS);
  const named = (clause: string) =>
    soundsNamedIn(clause)
      .filter(({ at, words }) => isWanted(clause.slice(0, at), clause.slice(at + words.length)))
      .toSorted((one, other) => one.rank - other.rank)[0];
  const asking = clauses.filter((clause) => ASKS.test(clause));
  const others = clauses.filter(
    (clause) => !asking.length || (clause.length <= LONGEST_NAME && !TELLS_WHY.test(clause)),
  );
  for (const clause of [...asking, ...others]) {
    const sound = named(clause);
    if (sound) return sound;
  }
  for (const clause of asking.length ? asking : clauses) {
    const [, name = ""] = NAMES_SOUND.exec(clause) ?? [];
    if (!name || NAMES_NONE.test(name)) continue;
    return { ...UNKNOWN, words: name, name: clause.endsWith(name) ? name : `${name}声` };
  }
  return null;
}
