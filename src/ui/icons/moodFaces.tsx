import type { ReactNode } from "react";
import { Circle, Path } from "react-native-svg";
import { type DrawingProps, LineDrawing } from "./LineDrawing";

const Face = ({ children, ...props }: DrawingProps & { children: ReactNode }) => (
  <LineDrawing {...props}>
    <Circle cx={12} cy={12} r={10} />
    {children}
  </LineDrawing>
);

/** Raised brows over a mouth that trembles. */
export const UneasyFace = (props: DrawingProps) => (
  <Face {...props}>
    <Path d="M6.8 9.2L9.6 7.8M17.2 9.2L14.4 7.8M8.5 11.4H8.51M15.5 11.4H15.51M7.5 16Q9 14.4 10.5 16T13.5 16T16.5 16" />
  </Face>
);

/** One brow up, the mouth aslant. */
export const PuzzledFace = (props: DrawingProps) => (
  <Face {...props}>
    <Path d="M7 8.6H10M14 7.6Q15.6 6 17.2 7.2M8.5 11.2H8.51M15.5 11.2H15.51M8.8 16.8L15.2 14.8" />
  </Face>
);

export const AmazedFace = (props: DrawingProps) => (
  <Face {...props}>
    <Path d="M7 7.6Q8.4 6.2 9.8 7.4M14.2 7.4Q15.6 6.2 17 7.6M8.5 10.8H8.51M15.5 10.8H15.51" />
    <Circle cx={12} cy={15.8} r={2.2} />
  </Face>
);
