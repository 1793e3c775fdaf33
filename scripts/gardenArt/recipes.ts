/*
 * Settles how each kind of the garden is drawn: which head it bears, with which leaf, in which
 * light and in what colour. One maker for each silhouette turns the other four values into a
 * recipe, and the table at the end files them under the kind's name. The painter of seeds looks a
 * kind up there, places the head by its silhouette and colours shell, window and leaves by the
 * rest.
 */
import type { LEAVES, LIGHTS } from "./colour";
import { beacon, birdcage, buttons, lantern, paperTag } from "./heads/bells";
import { brokenSeal, ember, frostDish, measure, moonBud, warmBowl } from "./heads/cups";
import { mutedWave, pardon, spoons, stoppedWatch } from "./heads/discs";
import { cairn, dogEar, quiltHug, recess } from "./heads/heaps";
import { folder, hourglass, starWindow, stoneBox, unreadDrawer } from "./heads/houses";
import type { Head } from "./heads/look";
import { commas, mooredBoat, pearlKelp, slowSilk } from "./heads/ribbons";
import { crane, receipt, wingedLetter } from "./heads/wings";

/**
 * Several kinds share a silhouette and differ in the head. The places in seeds.ts are a record
 * over these names, so a new one fails the type check until it has its place there.
 */
export type Silhouette = "bell" | "cup" | "heap" | "disc" | "house" | "ribbons" | "wings";

export interface Recipe {
  silhouette: Silhouette;
  head: Head;
  /**
   * Leaf and light must be keys of the palettes. They are imported as types alone, so a misspelt
   * name is caught by the type check and not at run time.
   */
  leaf: keyof typeof LEAVES;
  light: keyof typeof LIGHTS;
  /** The colour of bud and seed. */
  hue: string;
}

/**
 * Takes the silhouette first and the rest later: cup(moonBud, "sage", "moon", "#9DB0E8") gives a
 * recipe with silhouette "cup", head moonBud, leaf "sage", light "moon" and that hue.
 */
const row =
  (silhouette: Silhouette) =>
  (head: Head, leaf: Recipe["leaf"], light: Recipe["light"], hue: string): Recipe => ({
    silhouette,
    head,
    leaf,
    light,
    hue,
  });
/**
 * Names and rows match by position. Two of them swapped would still pass the type check, but their
 * heads would get each other's place in the seed.
 */
const [bell, cup, heap, disc] = [row("bell"), row("cup"), row("heap"), row("disc")];
const [house, ribbons, wings] = [row("house"), row("ribbons"), row("wings")];

/** Every kind of the garden by the beginning of its files' names. */
export const recipes: Readonly<Record<string, Recipe>> = {
  "garden-plant": cup(moonBud, "sage", "moon", "#9DB0E8"),
  "seal-plant": cup(brokenSeal, "sage", "rose", "#D0694A"),
  "night-post-plant": wings(wingedLetter, "dusk", "lilac", "#C9A45A"),
  e03: disc(spoons, "sage", "green", "#C9B07A"),
  e04: bell(lantern, "sage", "flame", "#E0B56A"),
  e05: disc(stoppedWatch, "moss", "flame", "#C4A574"),
  e06: heap(cairn, "moss", "green", "#8FAE8A"),
  e07: house(unreadDrawer, "sage", "rose", "#D4C4A8"),
  e08: bell(buttons, "bronze", "rose", "#E8C9B0"),
  e09: disc(mutedWave, "dusk", "moon", "#A8B8D4"),
  e10: heap(recess, "sage", "moon", "#C5B8A0"),
  e11: cup(frostDish, "plum", "lilac", "#7EB6C9"),
  e12: cup(warmBowl, "moss", "gold", "#E8D5B5"),
  e13: house(hourglass, "moss", "lilac", "#D7C4A0"),
  e14: wings(crane, "sage", "moon", "#F0E6D8"),
  e15: house(starWindow, "dusk", "moon", "#B7C7E8"),
  e16: disc(pardon, "bronze", "gold", "#E6D2B5"),
  e17: heap(dogEar, "dusk", "gold", "#D8C8B0"),
  e18: ribbons(pearlKelp, "sage", "moon", "#8BB8C9"),
  e19: heap(quiltHug, "bronze", "rose", "#E8D4C4"),
  e20: house(stoneBox, "bronze", "flame", "#C4B49A"),
  e21: cup(ember, "bronze", "flame", "#E0A070"),
  e22: ribbons(slowSilk, "bronze", "flame", "#D9B87A"),
  e23: bell(paperTag, "plum", "moon", "#C9B8E0"),
  e24: ribbons(commas, "moss", "lilac", "#D4C8BE"),
  e25: cup(measure, "dusk", "moon", "#C9D6F0"),
  e26: house(folder, "plum", "gold", "#B8A894"),
  e27: bell(beacon, "moss", "gold", "#E8C97A"),
  e28: bell(birdcage, "dusk", "lilac", "#C3B7D4"),
  e29: ribbons(mooredBoat, "dusk", "gold", "#9BB5C9"),
  e30: wings(receipt, "moss", "gold", "#D4C6A8"),
};
