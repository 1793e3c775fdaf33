import { mean } from "@/core/mean";

/** The mean of what most of the nights tell, else 0: a single one, maybe of another device, speaks for no week. */
export const usual = (values: readonly number[], nights: number): number =>
  values.length * 2 > nights ? mean(values) : 0;
