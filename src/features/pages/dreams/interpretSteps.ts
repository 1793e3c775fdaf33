import type { DreamInterpretSession } from "@/features/mind/dreams/interpret/types";

export interface InterpretStep {
  tag: string;
  /** What is read in large type. */
  thoughts: readonly string[];
  /** What stands beside it. */
  notes: readonly string[];
  /** The motifs of the dream, each with what it says. */
  imagery?: DreamInterpretSession["imageryLayers"];
  /** What the coming night's dreams may be like. */
  weather?: string;
}

const said = (label: string, text: string | undefined): string[] => (text ? [`${label}${text}`] : []);
const present = (...texts: (string | undefined)[]): string[] =>
  texts.filter((text) => text !== undefined && text !== "") as string[];

const isSaid = ({ thoughts, notes, imagery = [] }: InterpretStep): boolean =>
  thoughts.length + notes.length + imagery.length > 0;

/** One thought a page, in this order; the last one, which also stands behind the farewell, may be all but empty. */
export function interpretSteps(session: DreamInterpretSession): readonly InterpretStep[] {
  const { emotionLayer, mood, imageryLayers, userGuess, velmoGuess, guessReveal } = session;
  const { openQuestion, velmoWords, dreamWeatherLabel, prophecy } = session;
  const layers: InterpretStep[] = [
    { tag: "第一层 · 醒来感", thoughts: [emotionLayer], notes: said("醒来时你说：", mood) },
    { tag: "第二层 · 意象线索", thoughts: [], notes: [], imagery: imageryLayers },
    {
      tag: "你猜，Velmo猜",
      thoughts: present(guessReveal),
      notes: [...said("你注意的是：", userGuess), ...said("Velmo注意到：", velmoGuess)],
    },
    { tag: "第三层 · 未竟问", thoughts: [openQuestion], notes: present(velmoWords) },
  ];
  const finale = { tag: "今夜梦向 & 预言", thoughts: [], notes: present(prophecy), weather: dreamWeatherLabel };
  return [...layers.filter(isSaid), finale];
}
