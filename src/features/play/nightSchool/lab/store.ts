/*
 * Keeps the lab's experiments, recipes and sleep diaries in one stored state, and holds the
 * functions that change it. Writes go through `change`, which merges a partial update into the
 * current state and trims it. An experiment is saved as it is drafted, then committed, then
 * revealed; revealing also folds its result into the recipe for that practice. Stored data is read
 * through `readState`, so damaged or foreign content doesn't reach the rest of the code as a
 * state.
 */
import { eveningDay } from "@/core/days";
import { asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { kv } from "@/platform/kv";
import type {
  ExperimentResult,
  NightLabExperiment,
  NightLabState,
  RecipeEffectiveness,
  ResultBucket,
  SleepDiary,
  SleepRecipe,
} from "../labTypes";
import { listWith } from "../storedLists";

const MOST_EXPERIMENTS = 60;
const MOST_DIARIES = 30;

const readExperiments = listWith<NightLabExperiment>("id", "nightDate", "status", "anomalyText");
const readRecipes = listWith<SleepRecipe>("id", "title", "action", "effectiveness", "lastTestedAt");
const readDiaries = listWith<SleepDiary>("nightDate");

/**
 * Experiments and diaries are cut from the front, so the earliest added go first: a 61st
 * experiment pushes out the first. Recipes aren't cut, so what an experiment showed outlives it.
 */
const trimmed = (state: NightLabState): NightLabState => ({
  ...state,
  experiments: state.experiments.slice(-MOST_EXPERIMENTS),
  diaries: state.diaries.slice(-MOST_DIARIES),
});

function readState(stored: unknown): NightLabState | undefined {
  const record = asRecord(stored);
  // Undefined tells the store that nothing usable was found.
  if (!record) return undefined;
  const lastOpenedAt = asText(record.lastOpenedAt);
  return trimmed({
    experiments: readExperiments(record.experiments),
    recipes: readRecipes(record.recipes),
    diaries: readDiaries(record.diaries),
    ...(lastOpenedAt !== undefined && { lastOpenedAt }),
  });
}

/** The user's experiments, and what they have shown to help. Screens read it through `useStored`. */
export const nightLabState = createStoredState<NightLabState>({
  key: "@velmo_night_lab",
  storage: kv,
  follows: "account",
  empty: () => ({ experiments: [], recipes: [], diaries: [] }),
  decode: readState,
});

/**
 * The update sees the state as it is when the change is applied, so work out new lists inside the
 * callback and not from an earlier load. Lists it doesn't return stay as they were.
 */
const change = (update: (state: NightLabState) => Partial<NightLabState>) =>
  nightLabState.change((state) => trimmed({ ...state, ...update(state) }));

export const loadNightLabState = (): Promise<NightLabState> => nightLabState.load();
/**
 * Null means not loaded yet, which differs from a loaded state with empty lists.
 */
export const getNightLabStateSync = (): NightLabState | null => (nightLabState.isLoaded() ? nightLabState.get() : null);
export const resetNightLabMemory = (): void => nightLabState.forget();

export async function markNightLabOpened(): Promise<void> {
  await change(() => ({ lastOpenedAt: new Date().toISOString() }));
}

export const getTonightExperiment = (
  { experiments }: Pick<NightLabState, "experiments">,
  nightDate = getNightDateFromDate(),
): NightLabExperiment | null => experiments.find((experiment) => experiment.nightDate === nightDate) ?? null;

/** Puts a record in the place of the first that `isSame`, else at the end. */
const put = <T>(list: readonly T[], record: T, isSame: (other: T) => boolean): readonly T[] =>
  list.some(isSame) ? list.with(list.findIndex(isSame), record) : [...list, record];

const eveningOf = ({ createdAt }: NightLabExperiment): string => eveningDay(Date.parse(createdAt));

/** Takes the place of the evening's former one, unless that is revealed. One begun after midnight has the next one's date. */
export async function saveExperiment(experiment: NightLabExperiment): Promise<NightLabExperiment> {
  const { id, nightDate } = experiment;
  const evening = eveningOf(experiment);
  await change(({ experiments }) => {
    // A known id is replaced wherever it stands, whatever its status. Only an experiment with a
    // new id looks for one to supersede, and then date and evening must both match: two with the
    // same `nightDate` stay apart if one was begun the evening before and the other after
    // midnight.
    const isKnown = experiments.some((other) => other.id === id);
    const isSame = (other: NightLabExperiment) =>
      isKnown
        ? other.id === id
        : other.nightDate === nightDate && other.status !== "revealed" && eveningOf(other) === evening;
    return { experiments: put(experiments, experiment, isSame) };
  });
  return experiment;
}

/** Answers the changed experiment; null when there is none of this id any more. */
async function changeExperiment(
  id: string,
  update: (stored: NightLabExperiment) => NightLabExperiment,
  fold = (recipes: readonly SleepRecipe[], _: NightLabExperiment) => recipes,
): Promise<NightLabExperiment | null> {
  // Set inside the callback and read once the change is awaited; it stays null if the id isn't
  // found.
  let changed = null as NightLabExperiment | null;
  await change(({ experiments, recipes }) => {
    const place = experiments.findIndex((experiment) => experiment.id === id);
    const stored = experiments[place];
    // An id that isn't found gives place -1 and so undefined; the empty update then leaves the
    // lists alone.
    if (!stored) return {};
    changed = update(stored);
    // Experiment and recipes go into one update, so a revealed experiment is never stored without
    // its recipe.
    return { experiments: experiments.with(place, changed), recipes: fold(recipes, changed) };
  });
  return changed;
}

/**
 * Status and time come after the patch, so a patch can't override them. `nightOfExperiment` later
 * works out from `committedAt` which night is to be judged.
 */
export const commitExperiment = (id: string, patch: Partial<NightLabExperiment>): Promise<NightLabExperiment | null> =>
  changeExperiment(id, (stored) => ({
    ...stored,
    ...patch,
    status: "committed",
    committedAt: new Date().toISOString(),
  }));

const EFFECTS: Readonly<Record<ResultBucket, RecipeEffectiveness>> = {
  hit: "effective",
  partial: "likely_effective",
  miss: "ineffective",
  insufficient_data: "uncertain",
};

/**
 * Builds the id under which trials are added up. With concern `onset`, no hypothesis and no
 * prescription, a `dream_seed_lab` gets `onset:seed:dream_seed_lab`. Changing the parts or their
 * order would cut stored recipes off from new trials.
 */
const recipeKey = ({ mainConcern, selectedHypothesisId, prescription, kind }: NightLabExperiment) =>
  [mainConcern, selectedHypothesisId || "seed", prescription?.id || kind].join(":");

/** The same practice against the same cause is one recipe, however often it was tried. */
function foldRecipe(recipes: readonly SleepRecipe[], experiment: NightLabExperiment, result: ExperimentResult) {
  const { id: lastExperimentId, anomalyText, prescription, selectedHypothesisLabel } = experiment;
  const id = recipeKey(experiment);
  const title = prescription?.title || selectedHypothesisLabel || "Velmo睡前实验";
  const known = recipes.find((recipe) => recipe.id === id);
  const isSuccess = result.bucket === "hit" || result.bucket === "partial";
  // Effectiveness and evidence come from the latest trial alone, while the counts run on. A recipe
  // with 2 successes in 3 trials stands at 2 in 4 after a miss and reads as ineffective. A night
  // without data counts as a trial too.
  const recipe: SleepRecipe = {
    id,
    scenario: anomalyText,
    title,
    action: prescription?.actionLabel || known?.action || title,
    effectiveness: EFFECTS[result.bucket] ?? "uncertain",
    evidence: result.evidence,
    successCount: (known?.successCount ?? 0) + (isSuccess ? 1 : 0),
    trialCount: (known?.trialCount ?? 0) + 1,
    lastExperimentId,
    lastTestedAt: result.revealedAt,
  };
  return put(recipes, recipe, (other) => other.id === id);
}

/**
 * Doesn't look at the stored status, and each call that finds the experiment adds a trial to its
 * recipe. The caller must therefore pass an experiment once, as `revealDue` does by taking
 * committed ones only, in a serial queue.
 */
export async function revealExperiment(id: string, result?: ExperimentResult): Promise<NightLabExperiment | null> {
  if (!result) return null;
  return changeExperiment(
    id,
    (stored) => ({ ...stored, status: "revealed", result }),
    (recipes, revealed) => foldRecipe(recipes, revealed, result),
  );
}

/**
 * Removes every experiment of that date, revealed ones included; recipes keep the trials already
 * counted.
 */
export async function clearTonightNightLabExperiment(nightDate = getNightDateFromDate()): Promise<void> {
  await change(({ experiments }) => ({
    experiments: experiments.filter((experiment) => experiment.nightDate !== nightDate),
  }));
}

export async function upsertSleepDiary(
  diary: Omit<SleepDiary, "createdAt"> & Partial<SleepDiary>,
): Promise<SleepDiary> {
  const stored: SleepDiary = { ...diary, createdAt: diary.createdAt ?? new Date().toISOString() };
  // One diary per night: a second one replaces the first whole, so fields it leaves out are lost
  // and not merged.
  await change(({ diaries }) => ({
    diaries: put(diaries, stored, ({ nightDate }) => nightDate === stored.nightDate),
  }));
  return stored;
}

export const getSleepDiary = async (nightDate = getNightDateFromDate()): Promise<SleepDiary | null> =>
  (await loadNightLabState()).diaries.find((diary) => diary.nightDate === nightDate) ?? null;

/** The most recently tested first. */
export const listRecipes = async (): Promise<SleepRecipe[]> =>
  (await loadNightLabState()).recipes.toSorted((a, b) =>
    a.lastTestedAt < b.lastTestedAt ? 1 : a.lastTestedAt > b.lastTestedAt ? -1 : 0,
  );
