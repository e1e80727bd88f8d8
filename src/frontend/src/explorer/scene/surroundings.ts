/*
 * Makes the lights and the starry backdrop of a scene and returns them for the caller to add. The
 * stars are a single Points object over two flat arrays, positions and colours, in which star n
 * takes the entries 3n to 3n + 2.
 */
import {
  AmbientLight,
  BufferAttribute,
  BufferGeometry,
  DirectionalLight,
  type Object3D,
  PointLight,
  Points,
  PointsMaterial,
} from 'three';
import { ignorePointer } from '#lib/scene/solar/sun-parts.js';

const STAR_COUNT = 2000;

export function createLights(): Object3D[] {
  const sun = new DirectionalLight('white', 2.6);
  sun.position.set(0, 100, 50);
  // Without decay, because the scene's measures are no metres.
  const warm = new PointLight('#ff6b35', 0.8, 0, 0);
  warm.position.set(30, 60, 30);
  const cool = new PointLight('#4285f4', 0.8, 0, 0);
  cool.position.set(-30, 60, 30);
  return [new AmbientLight('#404040', 4), sun, warm, cool];
}

/** Another sky each time. */
export function createStarfield(): Points {
  const positions = new Float32Array(STAR_COUNT * 3);
  const colors = new Float32Array(STAR_COUNT * 3);
  for (let star = 0; star < STAR_COUNT; star++) {
    const azimuth = Math.random() * 2 * Math.PI;
    // Drawing the cosine evenly, not the angle, spreads the stars evenly over the sphere; an even
    // angle would crowd them at the poles. A draw of 0.5 gives cosine 0, the equator.
    const fromPole = Math.acos(2 * Math.random() - 1);
    const distance = 300 + Math.random() * 500;
    positions.set(
      [
        distance * Math.sin(fromPole) * Math.cos(azimuth),
        distance * Math.cos(fromPole),
        distance * Math.sin(fromPole) * Math.sin(azimuth),
      ],
      star * 3,
    );
    colors.set(pickStarColor(), star * 3);
  }
  const geometry = new BufferGeometry()
    .setAttribute('position', new BufferAttribute(positions, 3))
    .setAttribute('color', new BufferAttribute(colors, 3));
  const material = new PointsMaterial({
    size: 0.8,
    sizeAttenuation: true,
    vertexColors: true,
    transparent: true,
    opacity: 0.7,
    depthWrite: false,
  });
  return ignorePointer(new Points(geometry, material));
}

function pickStarColor(): [red: number, green: number, blue: number] {
  const within = (start: number, end: number) => start + Math.random() * (end - start);
  // One draw decides the kind: three fifths of the stars are nearly white, a fifth bluish and a
  // fifth warm yellow. A draw of 0.7, for example, gives a bluish one.
  const kind = Math.random();
  if (kind < 0.6) return [within(0.9, 1), within(0.9, 1), within(0.95, 1)];
  if (kind < 0.8) return [within(0.7, 0.8), within(0.8, 0.9), 1];
  return [1, within(0.85, 0.95), within(0.6, 0.8)];
}
