import { clampPressure, ibMotorInvokePlan } from "../qel/commandTables";

/** The motors of the mattress as the user sees them; `field` holds the height that was reported. */
export const MOTORS = [
  { name: "head", num: 1, label: "左头", field: "motor0", most: 3150 },
  { name: "leg", num: 2, label: "腿部", field: "motor1", most: 2250 },
  { name: "headR", num: 3, label: "右头", field: "motor2", most: 3150 },
] as const;

export const HEIGHT_STEP = 50;

export type Heights = Partial<Record<(typeof MOTORS)[number]["name"], number>>;

/** The reported heights, on the grid of the steppers. */
export const heightsIn = (numbers: Readonly<Record<string, number | undefined>>): Heights =>
  Object.fromEntries(
    MOTORS.flatMap(({ name, field, most }) => {
      const height = numbers[field];
      return height === undefined ? [] : [[name, clampPressure(height, 0, most, HEIGHT_STEP)]];
    }),
  );

/** The steps to these heights. A motor whose height nobody knows stays where it is: somebody may lie there. */
export function motorSteps(heights: Heights, motorNum?: number): { num: number; height: number }[] {
  return ibMotorInvokePlan({ head: 0, leg: 0 }, motorNum).flatMap(({ num }) => {
    const name = MOTORS.find((motor) => motor.num === num)?.name;
    const height = name && heights[name];
    return height === undefined ? [] : [{ num, height }];
  });
}
