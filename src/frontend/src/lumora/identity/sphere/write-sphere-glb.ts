/*
 * Builds a scene of its own from the data, apart from the one on the screen, and writes it as a
 * glTF blob. A failure while writing is logged and becomes null.
 */
import { GLTFExporter } from 'three/examples/jsm/exporters/GLTFExporter.js';
import { disposeObject3D } from '#lib/scene/dispose-object.js';
import { buildSolarLayout } from '#lib/scene/solar/solar-layout.js';
import type { SphereData } from '#lib/scene/solar/sphere-data.js';
import { buildSolarScene } from './solar-scene.js';

export async function writeSphereGlb(data: SphereData): Promise<Blob | null> {
  const scene = buildSolarScene(buildSolarLayout(data), data.seed || 'default');
  try {
    const written = await new GLTFExporter().parseAsync(scene, { binary: true });
    // The exporter gives an ArrayBuffer for binary output and a plain object for JSON, so the type
    // of the blob follows the result.
    return written instanceof ArrayBuffer
      ? new Blob([written], { type: 'model/gltf-binary' })
      : new Blob([JSON.stringify(written)], { type: 'model/gltf+json' });
  } catch (error) {
    console.error('GLB export error:', error);
    return null;
  } finally {
    // Runs after success and failure alike. The `await` above makes sure that writing has ended by
    // then.
    disposeObject3D(scene);
  }
}
