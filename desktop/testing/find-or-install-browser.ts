import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { findBrowser } from '../shell/browser/find-browser.js';

/** Installs a browser where that takes no questions; elsewhere the user hears what to install. */
export function findOrInstallBrowser(): string {
  const isDebianRoot = existsSync('/etc/debian_version') && process.getuid?.() === 0;
  if (!findBrowser() && process.env.KESTRELBAY_BROWSER === undefined && isDebianRoot) {
    console.log('Installing Chromium for the browser tests…');
    runAptGet('update');
    runAptGet('install', '--yes', 'chromium');
  }
  const browser = findBrowser();
  if (browser) return browser;
  throw new Error(
    'The browser tests need Chromium, Chrome or Edge. Install one of them (on Debian and Ubuntu: sudo apt install ' +
      'chromium), or name the program of another Chromium-family browser in KESTRELBAY_BROWSER.',
  );
}

function runAptGet(...args: string[]): void {
  spawnSync('apt-get', args, {
    stdio: 'inherit',
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
}
