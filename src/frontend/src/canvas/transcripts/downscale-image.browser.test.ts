/*
 * Bundles the downscaling code in memory, loads it into a browser page and checks what comes back
 * for blank images. Each case draws an empty canvas in the page, passes its base64 through the
 * bundle, and returns width, height, type, the red of the first point and whether the base64 is
 * unchanged.
 */
import { build, type Rollup } from 'vite';
import { expect, test } from 'vitest';
import { openPage } from '../../../../../desktop/testing/browser.js';

test('images are made smaller where they are too large, and transparency turns white', async () => {
  // The iife format puts the exports on a global named images, which the script in the page calls.
  const [built] = (await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      lib: {
        entry: 'src/frontend/src/canvas/transcripts/downscale-image.ts',
        formats: ['iife'],
        name: 'images',
      },
    },
  })) as Rollup.RollupOutput[];
  const page = await openPage();
  await page.addScriptTag({ content: built!.output[0].code });
  /** Draws an empty image and tells what becomes of it, with the colour of its first point. */
  const downscale = (width: number, height: number, type: string) =>
    page.evaluate(`(async () => {
      const canvas = Object.assign(document.createElement('canvas'), { width: ${width}, height: ${height} });
      const base64 = canvas.toDataURL('${type}').split(',')[1];
      const smaller = await images.downscaleImageForModel(base64, '${type}');
      const image = Object.assign(new Image(), { src: 'data:' + smaller.mimeType + ';base64,' + smaller.base64 });
      await image.decode();
      const surface = document.createElement('canvas').getContext('2d');
      surface.drawImage(image, 0, 0);
      const [red] = surface.getImageData(0, 0, 1, 1).data;
      return [image.width, image.height, smaller.mimeType, red, smaller.base64 === base64].join(' ');
    })()`);
  // An empty canvas is transparent, so the red of 255 shows the white put beneath it.
  expect(await downscale(500, 500, 'image/png')).toBe('500 500 image/jpeg 255 false');
  expect(await downscale(2048, 1024, 'image/jpeg')).toBe('1024 512 image/jpeg 0 false');
  // Within 1024 and already a JPEG, so the very same base64 returns.
  expect(await downscale(800, 600, 'image/jpeg')).toBe('800 600 image/jpeg 0 true');
});
