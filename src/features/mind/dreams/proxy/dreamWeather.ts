import { computeDreamWeather, type DreamWeather } from "@/features/mind/ai/dreamWeather";
import { dreamDiary, isOwnDream } from "../diary/diaryStore";
import { standinProfile, standinReports } from "./standinStore";

/** What tomorrow's dreams may be like, by all that the user and Velmo have dreamt. */
export function getDreamWeather(): DreamWeather {
  const { topImagery, consecutiveNights, totalDispatches } = standinProfile.get();
  return computeDreamWeather({
    ...{ topImagery, consecutiveNights, totalDispatches },
    diaryMood: dreamDiary.get().find(isOwnDream)?.mood,
    letterMood: standinReports.get()[0]?.mood,
  });
}

export const dreamWeatherName = ({ emoji, label }: DreamWeather): string => `${emoji} ${label}`;
