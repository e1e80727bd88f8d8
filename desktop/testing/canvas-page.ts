import { servePage } from './serve-page.js';

/** Serves the canvas by itself. Returns its address. */
export function serveCanvasPage(): Promise<string> {
  return servePage('src/frontend/src/canvas/testing/canvas-page.tsx');
}
