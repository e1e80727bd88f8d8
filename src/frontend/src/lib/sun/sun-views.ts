/** How close the sun is seen, and in what light. */
export type SunView = {
  cameraDistance: number;
  modelScale: number;
  ambientLight: number;
  pointLight: { distance: number; intensity: number };
};

export const FIELD_OF_VIEW_DEGREES = 50;

/** The sun as the large loading screens show it. */
export const LARGE_VIEW: SunView = {
  cameraDistance: 8,
  modelScale: 1,
  ambientLight: 0.5,
  pointLight: { distance: 10, intensity: 1 },
};

/** The sun as the small marks show it. */
export const ICON_VIEW: SunView = {
  cameraDistance: 5,
  modelScale: 0.6,
  ambientLight: 0.6,
  pointLight: { distance: 5, intensity: 0.8 },
};

/** What the camera sees from top to bottom, in the model's own measure. */
export function visibleHeight({ cameraDistance, modelScale }: SunView): number {
  return (2 * cameraDistance * Math.tan((FIELD_OF_VIEW_DEGREES * Math.PI) / 360)) / modelScale;
}
