import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { GLTFLoader } from 'three/examples/jsm/loaders/GLTFLoader.js';
import { expect, test } from 'vitest';

// The interface falls back to a still picture without a word, so nobody would notice a model that does not load.
test("the interface's sun loads, and moves", async () => {
  const file = join(import.meta.dirname, '../src/frontend/public/Lumora-Sun-Base-Animated.glb');
  const bytes = new Uint8Array(readFileSync(file)).buffer;
  const { scene, animations } = await new GLTFLoader().parseAsync(bytes, '');
  const meshes = scene.getObjectsByProperty('type', 'Mesh');
  expect(meshes.map(({ name }) => name)).toEqual(['surface', 'long_rays', 'short_rays']);
  expect(animations.length).toBeGreaterThan(0);
});
