import { afterAll, expect, test, vi } from 'vitest';
import { RUNTIME } from '../config/glimmerwork-deck.js';
import { startTestServer } from '../server/test-server.js';
import { openPage } from '../testing/browser.js';
import { startFakeProvider } from '../testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const { url, get, post } = await startTestServer({ settings: { anthropicApiKey: 'a' } });

test('a piece made with the promised runtime runs without a network', async () => {
  provider.reply(`\`\`\`html
<!doctype html><html><title></title>
${RUNTIME.importMapSnippet()}
<script type="module">
  import * as THREE from 'three';
  import { OrbitControls } from 'three/addons/controls/OrbitControls.js';
  import { EffectComposer } from 'three/addons/postprocessing/EffectComposer.js';
  document.title = [THREE.REVISION, OrbitControls.name, EffectComposer.name].join();
</script></html>
\`\`\``);
  const { slug } = (await post('/glimmerwork/generate')).body;
  const { html } = (await get(`/glimmerwork/piece/${slug}`)).body;
  const staged = await post('/preview/stage', { html, assetOrigin: url });

  const page = await openPage();
  await page.route(/./, (route) =>
    route.request().url().startsWith(url) ? route.continue() : route.abort(),
  );
  await page.goto(url + staged.body.url);
  await expect.poll(() => page.title()).toBe('170,OrbitControls,EffectComposer');
});
