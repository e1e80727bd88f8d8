import { type BrowserServer, chromium } from 'playwright-core';
import type { TestProject } from 'vitest/node';
import { serveCanvasPage } from './canvas-page.js';
import { findOrInstallBrowser } from './find-or-install-browser.js';

declare module 'vitest' {
  interface ProvidedContext {
    browserAddress: string;
  }
}

const DISABLED_FEATURES = [
  // Every page comes in a window of its own, and half of the browser's work would go into suggestions for its address
  // bar and processes for pages to come.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'SpareRendererForSitePerProcess',
  // A browser heeds one such list, so this one repeats what Playwright would have in its own.
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsUpgrades',
  'HttpsFirstBalancedModeAutoEnable',
  'LensOverlay',
  'MediaRouter',
  'PaintHolding',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'TcpPortRandomizationWin',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
  'AimEnabled',
  'PreconnectToSearch',
  'msForceBrowserSignIn',
];

let browser: BrowserServer | undefined;

/** One browser and one built canvas serve all browser tests, since starting them takes longer than most tests do. */
export async function setup(project: TestProject): Promise<void> {
  browser = await chromium.launchServer({
    executablePath: findOrInstallBrowser(),
    host: '127.0.0.1',
    args: [`--disable-features=${DISABLED_FEATURES.join(',')}`],
  });
  project.provide('browserAddress', browser.wsEndpoint());
  await provideCanvas();
  project.onTestsRerun(provideCanvas);
}

async function provideCanvas(): Promise<void> {
  process.env.CANVAS_PAGE = await serveCanvasPage();
}

export async function teardown(): Promise<void> {
  await browser?.close();
}
