import { loadCss2dRenderer, loadOrbitControls } from '#lib/scene/load-addons.js';
import { askAhead } from '#lib/server/use-answer.js';
import { loadIdentityAhead } from '../../lumora/identity/use-identity.js';

export const SOURCES_PATH = '/api/memory-sources';

export const loadScene = () => import('./explorer-scene.js');

/** All that the map needs before it can be drawn, to be asked for while the screen itself is still on its way. */
export function loadMapAhead(): void {
  askAhead(SOURCES_PATH);
  loadIdentityAhead();
  // What the scene asks for by itself would have to wait for its first picture.
  for (const load of [loadScene, loadCss2dRenderer, loadOrbitControls]) load().catch(() => {});
}
