import { homedir } from 'node:os';
import { join } from 'node:path';
import { findCommand, isExecutable } from '../system/find-program.js';

const COMMANDS = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
  'brave-browser',
  'vivaldi-stable',
];

const MAC_PROGRAMS = [
  'Google Chrome.app/Contents/MacOS/Google Chrome',
  'Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  'Chromium.app/Contents/MacOS/Chromium',
  'Brave Browser.app/Contents/MacOS/Brave Browser',
  'Vivaldi.app/Contents/MacOS/Vivaldi',
];

const WINDOWS_PROGRAMS = [
  'Microsoft\\Edge\\Application\\msedge.exe',
  'Google\\Chrome\\Application\\chrome.exe',
  'Chromium\\Application\\chrome.exe',
  'BraveSoftware\\Brave-Browser\\Application\\brave.exe',
  'Vivaldi\\Application\\vivaldi.exe',
];

/**
 * The browser that draws the application's windows: the one that `KESTRELBAY_BROWSER` names, else the first
 * Chromium-family browser installed. An empty variable means none, so that windows open in the user's own browser.
 */
export function findBrowser(): string | null {
  const { env } = process;
  const chosen = env.KESTRELBAY_BROWSER;
  if (chosen !== undefined) return isExecutable(chosen) ? chosen : null;
  if (process.platform === 'win32') {
    const folders = [env['ProgramFiles(x86)'], env.ProgramFiles, env.LOCALAPPDATA].filter((folder) => folder);
    return findIn(folders as string[], WINDOWS_PROGRAMS);
  }
  if (process.platform === 'darwin') {
    return findIn(['/Applications', join(homedir(), 'Applications')], MAC_PROGRAMS);
  }
  for (const command of COMMANDS) {
    const path = findCommand(command, env);
    if (path) return path;
  }
  return null;
}

/** The programs stand in the order of preference. */
function findIn(folders: string[], programs: string[]): string | null {
  const candidates = programs.flatMap((program) => folders.map((folder) => join(folder, program)));
  return candidates.find(isExecutable) ?? null;
}
