import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { findCommand } from './find-program.js';
import { type ProgramCall, runProgram, startProgram } from './run-program.js';

/** Hands an address to the system's browser or mail program. */
export function openWithSystem(url: string): Promise<void> {
  // The normal form always begins with a scheme, so no opener can take it for an option.
  const { href } = new URL(url);
  return startProgram(openerOf(href));
}

function openerOf(href: string): ProgramCall {
  if (process.platform === 'darwin') return { command: 'open', args: [href] };
  if (process.platform === 'win32') {
    return { command: 'rundll32.exe', args: ['url.dll,FileProtocolHandler', href] };
  }
  return { command: 'xdg-open', args: [href] };
}

/** Shows a folder in the system's file manager. */
export async function openFolderWithSystem(path: string): Promise<void> {
  // Windows reads addresses of files in its older encoding, and finds no folder "Küche" by them.
  if (process.platform === 'win32') await runExplorer(`"${path}"`);
  else await openWithSystem(pathToFileURL(path).href);
}

/** Shows a file in the system's file manager, selected where the file manager can. */
export async function revealWithSystem(path: string): Promise<void> {
  if (process.platform === 'darwin') {
    await startProgram({ command: 'open', args: ['-R', path] });
  } else if (process.platform === 'win32') {
    await runExplorer(`/select,"${path}"`);
  } else if (!(await selectInFileManager(path))) {
    await startProgram({ command: 'xdg-open', args: [dirname(path)] });
  }
}

/** Its exit code says nothing: it is 1 also when the folder opens. */
function runExplorer(place: string) {
  return runProgram({ command: 'explorer.exe', args: [place], isQuoted: true });
}

async function selectInFileManager(path: string): Promise<boolean> {
  if (!findCommand('dbus-send')) return false;
  // A comma would end the list's first item.
  const file = pathToFileURL(path).href.replaceAll(',', '%2C');
  const { exitCode } = await runProgram({
    command: 'dbus-send',
    args: [
      '--session',
      '--print-reply',
      '--dest=org.freedesktop.FileManager1',
      '/org/freedesktop/FileManager1',
      'org.freedesktop.FileManager1.ShowItems',
      `array:string:${file}`,
      'string:',
    ],
  });
  return exitCode === 0;
}
