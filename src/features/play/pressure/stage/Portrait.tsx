import { Image, type ImageRequireSource, StyleSheet, View } from "react-native";

interface Grid {
  columns: number;
  rows: number;
}

interface PieceProps extends Grid {
  art: ImageRequireSource;
  size: number;
  column: number;
  row: number;
}

/** One cell of the portrait, at the place where it stands. */
export function PieceWindow({ art, size, columns, rows, column, row }: PieceProps) {
  const [width, height] = [size / columns, size / rows];
  const shift = { left: -column * width, top: -row * height };
  return (
    <View style={[styles.window, { width, height }]}>
      <Image source={art} resizeMode="contain" style={[styles.piece, shift, { width: size, height: size }]} />
    </View>
  );
}

interface Split extends Grid {
  /** Cell by cell: how far each is moved, as a part of the split's width, and how it is turned. */
  moves: readonly (readonly [x: number, y: number, degrees: number])[];
}

const QUARTERS: Split = {
  columns: 2,
  rows: 2,
  moves: [
    [-0.55, -0.55, -3],
    [0.55, -0.55 * 0.7, 4],
    [-0.55 * 0.8, 0.55, -5],
    [0.55, 0.55 * 0.9, 6],
  ],
};

/** How far the pieces stand apart, in points. */
export const splitOffset = (cutCount: number): number => (cutCount < 3 ? 0 : Math.min(28, 6 + (cutCount - 2) * 2.4));

function splitFor(cutCount: number, offset: number): Split | null {
  if (cutCount < 3) return null;
  if (cutCount >= 5) return QUARTERS;
  const drop = 2 / offset;
  return {
    columns: 2,
    rows: 1,
    moves: [
      [-1, -drop, -4],
      [1, drop, 4],
    ],
  };
}

/** Whole at first; the cuts part it into halves, then into quarters. */
export function Portrait({ art, size, cutCount }: { art: ImageRequireSource; size: number; cutCount: number }) {
  const offset = splitOffset(cutCount);
  const split = splitFor(cutCount, offset);
  if (!split) return <Image source={art} resizeMode="contain" style={{ width: size, height: size }} />;
  const { columns, rows, moves } = split;
  return moves.map(([x, y, degrees], index) => {
    const [column, row] = [index % columns, Math.floor(index / columns)];
    const place = { left: (column * size) / columns, top: (row * size) / rows };
    const transform = [{ translateX: x * offset }, { translateY: y * offset }, { rotate: `${degrees}deg` }];
    return (
      <View key={`${columns}${rows}${column}${row}`} style={[styles.piece, place, { transform }]}>
        <PieceWindow art={art} size={size} columns={columns} rows={rows} column={column} row={row} />
      </View>
    );
  });
}

const styles = StyleSheet.create({
  window: { overflow: "hidden" },
  piece: { position: "absolute" },
});
