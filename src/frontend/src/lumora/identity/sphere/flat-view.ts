/*
 * Draws the layout on a 2-D canvas with the matrices of the given camera and system, so that
 * places and sizes agree with the 3-D scene. `show` keeps the layout and draws it, and a change in
 * the size of the host draws the kept one again. Nothing moves by itself. `close` has to be
 * called, as it ends the watching and takes the canvas away.
 */
import { type Object3D, type PerspectiveCamera, Vector3 } from 'three';
import type { SolarLayout, SolarPoint } from '#lib/scene/solar/solar-layout.js';

/** The same places as in 3-D, seen from the same point, on a plain canvas. */
export function openFlatView(host: HTMLElement, camera: PerspectiveCamera, system: Object3D) {
  const canvas = document.createElement('canvas');
  let layout: SolarLayout | null = null;

  function draw() {
    const { clientWidth: width, clientHeight: height } = host;
    // Setting the width clears the canvas and resets its transform, so the `scale` below does not
    // add up from one drawing to the next.
    canvas.width = width * devicePixelRatio;
    canvas.height = height * devicePixelRatio;
    canvas.style.cssText = `width: ${width}px; height: ${height}px`;
    const context = canvas.getContext('2d');
    if (!layout || !context || width === 0 || height === 0) return;
    camera.aspect = width / height;
    camera.updateProjectionMatrix();
    camera.updateMatrixWorld();
    system.updateMatrixWorld();

    context.scale(devicePixelRatio, devicePixelRatio);
    /** Pixels for one unit at a distance from the camera. */
    const scaleAt = (distance: number) => (camera.projectionMatrix.elements[5]! * height) / 2 / distance;
    const drawPoint = ({ pos, color, size }: SolarPoint) => {
      const place = pos.clone().applyMatrix4(system.matrixWorld);
      // Measured before `project`, which overwrites `place` with screen coordinates. With a view
      // of 45 degrees and a height of 300, one unit at distance 5.42 is about 2.414 * 300 / 2 /
      // 5.42 = 67 pixels. Half a pixel is the least, so that far points do not vanish.
      const radius = Math.max(size * scaleAt(place.distanceTo(camera.position)), 0.5);
      const { x, y } = place.project(camera);
      context.fillStyle = color.getStyle();
      context.beginPath();
      // Projected places run from -1 to 1 with y upwards, while the canvas counts down from the
      // top: y = 1 gives 0, y = -1 gives the full height.
      context.arc(((x + 1) / 2) * width, ((1 - y) / 2) * height, radius, 0, 2 * Math.PI);
      context.fill();
    };

    const { dust, notes, timeline, moons, sun } = layout;
    const points = [...dust, ...notes, ...timeline, ...moons];
    const sunDistance = camera.position.length();
    const isBehind = ({ pos }: SolarPoint) =>
      new Vector3().copy(pos).applyMatrix4(system.matrixWorld).distanceTo(camera.position) > sunDistance;
    // A plain canvas has no depth, so the order of drawing stands in for it: points farther away
    // than the sun, then the sun, then the nearer ones over it.
    points.filter(isBehind).forEach(drawPoint);
    drawSun(context, width / 2, height / 2, sun.radius * scaleAt(sunDistance));
    points.filter((point) => !isBehind(point)).forEach(drawPoint);
  }

  const sizes = new ResizeObserver(draw);
  sizes.observe(host);
  host.append(canvas);
  return {
    show: (next: SolarLayout) => {
      layout = next;
      draw();
    },
    close: () => {
      sizes.disconnect();
      canvas.remove();
    },
  };
}

function drawSun(context: CanvasRenderingContext2D, x: number, y: number, radius: number): void {
  // The gradient reaches twice the radius, so the stop at 0.5 is the rim of the disc, and what
  // follows is the glow that fades to nothing.
  const light = context.createRadialGradient(x, y, 0, x, y, 2 * radius);
  for (const [place, color] of [
    [0, '#ffedbf'],
    [0.35, '#ffc04a'],
    [0.5, '#ff8c1f'],
    [0.51, '#ff8c1f66'],
    [1, '#ff8c1f00'],
  ] as const) {
    light.addColorStop(place, color);
  }
  context.fillStyle = light;
  context.fillRect(x - 2 * radius, y - 2 * radius, 4 * radius, 4 * radius);
}
