/** Where a bedtime story broke off. */
export interface StoryHook {
  cliffhanger: string;
  hookItem?: string;
  episodeTitle?: string;
  choiceText?: string;
}

let find: (episodeId: string) => StoryHook | null = () => null;

/** The stories are told above; they join here. */
export function registerStoryHooks(finder: typeof find): void {
  find = finder;
}

export const getStoryHookForStandin = (episodeId?: string): StoryHook | null => (episodeId ? find(episodeId) : null);
