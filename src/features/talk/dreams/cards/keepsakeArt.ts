/*
 * Finds the bundled picture for a keepsake id and answers with one shared picture for ids that
 * have none. The static imports let the bundler include each file. A new keepsake needs both an
 * import and an entry in the table.
 */
import breathingMirror from "@assets/garden/keepsake-breathing_mirror.webp";
import fireflyJar from "@assets/garden/keepsake-firefly_jar.webp";
import foldedLeaf from "@assets/garden/keepsake-folded_leaf.webp";
import glassRain from "@assets/garden/keepsake-glass_rain.webp";
import glowKey from "@assets/garden/keepsake-glow_key.webp";
import moonThread from "@assets/garden/keepsake-moon_thread.webp";
import nameless from "@assets/garden/keepsake-nameless.webp";
import osmanthusSachet from "@assets/garden/keepsake-osmanthus_sachet.webp";
import paperCrane from "@assets/garden/keepsake-paper_crane.webp";
import prophetScroll from "@assets/garden/keepsake-prophet_scroll.webp";
import shellEcho from "@assets/garden/keepsake-shell_echo.webp";
import snowGlobe from "@assets/garden/keepsake-snow_globe.webp";
import springPetal from "@assets/garden/keepsake-spring_petal.webp";
import unwrittenPage from "@assets/garden/keepsake-unwritten_page.webp";
import warmStone from "@assets/garden/keepsake-warm_stone.webp";
import type { ImageRequireSource } from "react-native";

/**
 * Keys must equal the keepsake ids exactly. The lookup asks Object.hasOwn first, because a plain
 * object also answers to inherited names: "constructor" would yield a function and not a picture.
 * An unknown or empty id ends at nameless, which needs no entry.
 */
const ART: Readonly<Record<string, ImageRequireSource>> = {
  warm_stone: warmStone,
  glow_key: glowKey,
  breathing_mirror: breathingMirror,
  shell_echo: shellEcho,
  moon_thread: moonThread,
  folded_leaf: foldedLeaf,
  glass_rain: glassRain,
  unwritten_page: unwrittenPage,
  spring_petal: springPetal,
  firefly_jar: fireflyJar,
  osmanthus_sachet: osmanthusSachet,
  snow_globe: snowGlobe,
  paper_crane: paperCrane,
  prophet_scroll: prophetScroll,
};

/** Whatever she brought along has a picture, though only the catalogue's things have one of their own. */
export const keepsakeArt = (id: string): ImageRequireSource => (Object.hasOwn(ART, id) && ART[id]) || nameless;
