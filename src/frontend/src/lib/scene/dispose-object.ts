import type { BufferGeometry, Material, Object3D, Texture } from 'three';

type Drawn = { geometry?: BufferGeometry; material?: Drawing | Drawing[] };
type Drawing = Material & { map?: Texture | null };

/** Frees what a tree holds on the graphics card. Whatever of it is drawn again is loaded there anew. */
export function disposeObject3D(root: Object3D): void {
  root.traverse((object) => {
    const { geometry, material = [] } = object as Drawn;
    geometry?.dispose();
    for (const drawing of [material].flat()) {
      drawing.map?.dispose();
      drawing.dispose();
    }
  });
}
