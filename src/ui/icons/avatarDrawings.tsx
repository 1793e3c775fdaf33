/*
 * Draws faces and figures as children of LineDrawing, which passes size, colour and pen down to
 * them. Eyes and other dots are lines only 0.01 long: the round caps swell them to the width of
 * the pen, so with other caps they would all but vanish. The star beside the person sets its own
 * strokeWidth of 1.2, which a caller's strokeWidth doesn't change.
 */
import { Circle, Ellipse, Path } from "react-native-svg";
import { type DrawingProps, LineDrawing } from "./LineDrawing";

/** Somebody who has chosen no picture: a star alone would be the sign for favourites. */
export const StarPerson = (props: DrawingProps) => (
  <LineDrawing {...props}>
    <Circle cx={10} cy={9.4} r={4.2} />
    <Path d="M2.4 21A7.7 7.7 0 0 1 17.6 21" />
    <Path
      d="M18.6 2.0L19.5 4.3L22.0 4.5L20.1 6.1L20.7 8.5L18.6 7.2L16.5 8.5L17.1 6.1L15.2 4.5L17.7 4.3Z"
      strokeWidth={1.2}
    />
  </LineDrawing>
);

export const FoxFace = (props: DrawingProps) => (
  <LineDrawing {...props}>
    <Path d="M4.2 3.6L8.8 7.2Q12 6.2 15.2 7.2L19.8 3.6Q21.2 9 19.4 13Q17 17.6 12 20.6Q7 17.6 4.6 13Q2.8 9 4.2 3.6Z" />
    <Path d="M4.6 13Q9.2 13 12 17.4Q14.8 13 19.4 13M8.9 11H8.91M15.1 11H15.11" />
  </LineDrawing>
);

/**
 * The centres of the eye rings are 6.2 apart and their radii add up to 5.6, so the default pen of
 * 1.7 makes the rings meet.
 */
export const OwlFace = (props: DrawingProps) => (
  <LineDrawing {...props}>
    <Path d="M4.6 3.4Q8 6 12 6T19.4 3.4V13.4A7.4 7.6 0 0 1 4.6 13.4Z" />
    <Circle cx={8.9} cy={10.8} r={2.8} />
    <Circle cx={15.1} cy={10.8} r={2.8} />
    <Path d="M8.9 10.8H8.91M15.1 10.8H15.11M11 14.2L12 15.6L13 14.2" />
  </LineDrawing>
);

/** Horns, a crest between them, and a frill on each cheek. */
export const DragonFace = (props: DrawingProps) => (
  <LineDrawing {...props}>
    <Path d="M12 3.4L14.2 6.2Q15.6 3 19 2Q19.4 5.6 16.8 7.6Q18.6 9.4 19 12.4L21.6 11L19.4 15.4Q17.8 20.6 12 20.6Q6.2 20.6 4.6 15.4L2.4 11L5 12.4Q5.4 9.4 7.2 7.6Q4.6 5.6 5 2Q8.4 3 9.8 6.2Z" />
    <Path d="M9 11.6H9.01M15 11.6H15.01M10.6 16H10.61M13.4 16H13.41" />
  </LineDrawing>
);

/**
 * The dome's ends at y 9.6 lie just inside the ellipse, whose edge is near 8.7 there, so no gap
 * shows between dome and rim.
 */
export const FlyingSaucer = (props: DrawingProps) => (
  <LineDrawing {...props}>
    <Path d="M7.2 9.6V9A4.8 4.8 0 0 1 16.8 9V9.6M7.6 16.8L6 20.4M16.4 16.8L18 20.4" />
    <Ellipse cx={12} cy={12.2} rx={10} ry={4} />
    <Path d="M7.4 12.4H7.41M12 13.2H12.01M16.6 12.4H16.61" />
  </LineDrawing>
);
