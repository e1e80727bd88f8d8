/** With a graphics card, each picture is there before the screen shows the next one. */
const LONG_PICTURE_MS = 25;
/** However long a picture takes, most of the time belongs to the rest of the screen. */
const REST_PER_PICTURE = 6;
/** No picture takes longer: the scene has been at rest since. */
const LONGEST_PICTURE_MS = 1000;

/**
 * Tells a scene when to draw, as long as things move in it by themselves. Without a graphics card each picture is a lot of
 * work, for which everything else in the window would have to wait.
 */
export function createCalmPace(intervalMs = 0) {
  let drawnMs = performance.now();
  let pictureMs: number | null = 0;
  return {
    /** To be asked at each frame. The first one after a picture comes when that is done. */
    isDue(): boolean {
      const sinceMs = performance.now() - drawnMs;
      pictureMs ??= Math.min(sinceMs, LONGEST_PICTURE_MS);
      const restMs = pictureMs > LONG_PICTURE_MS ? REST_PER_PICTURE * pictureMs : 0;
      return sinceMs >= Math.max(intervalMs, restMs);
    },
    /** To be told of each picture. */
    noteDrawing(): void {
      drawnMs = performance.now();
      pictureMs = null;
    },
  };
}
