import { DAY_MS, HOUR_MS } from "@/core/time";
import { BEDTIME_RECIPES, type BedtimeRecipe } from "./recipes";

const LATELY_MS = 36 * HOUR_MS;

export const wasHeardLately = (playedAt: number | undefined): boolean =>
  playedAt !== undefined && Date.now() - playedAt < LATELY_MS;

export const getBedtimeRecipe = (id?: string): BedtimeRecipe =>
  BEDTIME_RECIPES.find((recipe) => recipe.id === id) ?? BEDTIME_RECIPES[0]!;

/** Tonight's recipe: one a day in turn, and the next one when that was the last one told. */
export function pickTonightRecipe(lastRecipeId?: string): BedtimeRecipe {
  const day = Math.floor(Date.now() / DAY_MS);
  const recipeOf = (turn: number) => BEDTIME_RECIPES[turn % BEDTIME_RECIPES.length]!;
  return recipeOf(day).id === lastRecipeId ? recipeOf(day + 1) : recipeOf(day);
}

export const tonightListenLabel = (playedAt?: number): string =>
  wasHeardLately(playedAt) ? "她又醒着。羊还在。" : "今晚听她出丑";
