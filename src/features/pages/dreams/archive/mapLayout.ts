import type { DreamMapNode } from "@/features/mind/dreams/diary/types";

export const MAP_HEIGHT = 300;
const INNER = 4;

export interface PlacedMotif extends DreamMapNode {
  x: number;
  y: number;
  r: number;
}

interface Ring {
  /** By how much a circle grows with its count. */
  growth: number;
  distance: (r: number) => number;
  flatness: number;
  /** The part of a step by which the ring is turned. */
  turn: number;
}

/** The most frequent motifs stand around the middle, the first right above it, and the others around these. */
export function placeMotifs(nodes: readonly DreamMapNode[], width: number): PlacedMotif[] {
  const most = Math.max(1, nodes[0]?.count ?? 0);
  const place = (ring: readonly DreamMapNode[], { growth, distance, flatness, turn }: Ring) =>
    ring.map((node, index) => {
      const angle = ((index + turn) / ring.length) * 2 * Math.PI - Math.PI / 2;
      const r = 18 + (node.count / most) * 22 * growth;
      const reach = distance(r);
      const [x, y] = [width / 2 + Math.cos(angle) * reach, MAP_HEIGHT / 2 + Math.sin(angle) * reach * flatness];
      return { ...node, x, y, r };
    });
  const inner = { growth: 1, distance: (r: number) => Math.min(55 + 0.8 * r, 0.22 * width), flatness: 0.7, turn: 0 };
  const outer = {
    growth: 0.7,
    distance: (r: number) => Math.min(110 + 0.5 * r, 0.36 * width),
    flatness: 0.85,
    turn: 0.5,
  };
  return [...place(nodes.slice(0, INNER), inner), ...place(nodes.slice(INNER), outer)];
}

/** One line for each two motifs that came in the same dream. */
export function getEdges(placed: readonly PlacedMotif[]): [PlacedMotif, PlacedMotif][] {
  return placed.flatMap((node, index) =>
    placed
      .slice(index + 1)
      .filter(({ id }) => node.relatedTo.includes(id))
      .map((other): [PlacedMotif, PlacedMotif] => [node, other]),
  );
}
