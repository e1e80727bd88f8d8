import { homedir } from 'node:os';
import { join } from 'node:path';
import type { ShellPickOptions } from '../desktop-shell.js';
import { hasDisplay } from './display.js';
import { findCommand } from './find-program.js';
import { type ProgramCall, runProgram } from './run-program.js';

export type FileDialog = {
  kind: 'file' | 'folder' | 'save';
  title: string;
  defaultName: string;
  /** Only for the choice of a file. */
  folder?: string;
  filters: NonNullable<ShellPickOptions['filters']>;
  /** The process whose window it belongs to, where the system lets a program's dialog belong to another's window. */
  ownerPid?: number;
};

/** Texts of the caller travel as arguments or variables, never inside a script. */
type FileDialogProgram = (dialog: FileDialog) => ProgramCall;

/** The system's own file dialogs; null where it has none. */
export function findFileDialogProgram(): FileDialogProgram | null {
  if (process.platform === 'darwin') return appleScript;
  if (process.platform === 'win32') return powerShell;
  if (!hasDisplay()) return null;
  if (findCommand('kdialog') && /kde/i.test(process.env.XDG_CURRENT_DESKTOP ?? '')) return kdialog;
  if (findCommand('zenity')) return zenity;
  return findCommand('kdialog') ? kdialog : null;
}

/** The chosen path, or null when the user cancels or the signal closes the dialog. */
export async function showFileDialog(
  program: FileDialogProgram,
  dialog: FileDialog,
  signal: AbortSignal,
): Promise<string | null> {
  const { exitCode, output } = await runProgram({ ...program(dialog), signal });
  // File names may end in blanks; the line break is the program's.
  const path = output.replace(/\r?\n$/, '');
  return exitCode === 0 && path !== '' ? path : null;
}

function zenity({ kind, title, defaultName, folder, filters }: FileDialog): ProgramCall {
  const kindArgs = {
    // Without the last "/", the folder would be chosen in the one above it.
    file: folder ? [`--filename=${folder}/`] : [],
    folder: ['--directory'],
    save: ['--save', '--confirm-overwrite', `--filename=${join(homedir(), defaultName)}`],
  }[kind];
  const filterArgs = filters.map(({ name, extensions }) => `--file-filter=${name} | ${patterns(extensions)}`);
  return { command: 'zenity', args: ['--file-selection', `--title=${title}`, ...kindArgs, ...filterArgs] };
}

function kdialog({ kind, title, defaultName, folder, filters }: FileDialog): ProgramCall {
  const command = { file: '--getopenfilename', folder: '--getexistingdirectory', save: '--getsavefilename' }[
    kind
  ];
  const start = join(folder ?? homedir(), kind === 'save' ? defaultName : '');
  const filter = filters.map(({ name, extensions }) => `${name} (${patterns(extensions)})`).join('\n');
  const filterArgs = kind === 'folder' || filter === '' ? [] : [filter];
  return { command: 'kdialog', args: ['--title', title, command, start, ...filterArgs] };
}

function patterns(extensions: string[]): string {
  return extensions.map((extension) => `*.${extension}`).join(' ');
}

const APPLE_SCRIPTS = {
  file: 'POSIX path of (choose file with prompt (item 1 of argv) of type (rest of rest of argv))',
  folder: 'POSIX path of (choose folder with prompt (item 1 of argv))',
  save: 'POSIX path of (choose file name with prompt (item 1 of argv) default name (item 2 of argv))',
};

function appleScript({ kind, title, defaultName, folder, filters }: FileDialog): ProgramCall {
  const extensions = filters.flatMap((filter) => filter.extensions);
  // An empty list of types would leave nothing to choose.
  const script =
    kind === 'file' && extensions.length === 0
      ? APPLE_SCRIPTS.file.replace(' of type (rest of rest of argv)', '')
      : APPLE_SCRIPTS[kind];
  // A file to choose has no name yet, so the folder takes its place.
  const place = folder ? ' default location (POSIX file (item 2 of argv))' : '';
  // A program without windows is never in front by itself, and its dialog would open behind the application's.
  const bringToFront = ['try', 'tell current application to activate', 'end try'];
  const lines = [
    'on run argv',
    ...bringToFront,
    `return ${script.replace(/\)$/, `${place})`)}`,
    'end run',
  ].flatMap((line) => ['-e', line]);
  return { command: 'osascript', args: [...lines, title, folder ?? defaultName, ...extensions] };
}

const WINDOWS_DIALOGS = {
  file: '$d = New-Object System.Windows.Forms.OpenFileDialog; $d.Title = $env:KB_TITLE; $d.Filter = $env:KB_FILTER; $d.InitialDirectory = $env:KB_FOLDER',
  folder: '$d = New-Object System.Windows.Forms.FolderBrowserDialog; $d.Description = $env:KB_TITLE',
  save: '$d = New-Object System.Windows.Forms.SaveFileDialog; $d.Title = $env:KB_TITLE; $d.Filter = $env:KB_FILTER; $d.FileName = $env:KB_NAME',
};

/** Owned by the application's window, the dialog stays in front of it; else one on top of everything takes its part. */
const WINDOWS_OWNER = `
$owner = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }
$handle = if ($env:KB_OWNER) { (Get-Process -Id $env:KB_OWNER -ErrorAction SilentlyContinue).MainWindowHandle }
if ($handle -and $handle -ne [IntPtr]::Zero) {
  Add-Type -ReferencedAssemblies System.Windows.Forms -TypeDefinition 'public class OwnerWindow : System.Windows.Forms.IWin32Window { public System.IntPtr Handle { get; set; } }'
  $owner = New-Object OwnerWindow -Property @{ Handle = $handle }
}`;

function powerShell({ kind, title, defaultName, folder, filters, ownerPid }: FileDialog): ProgramCall {
  const script = [
    'Add-Type -AssemblyName System.Windows.Forms',
    '[Console]::OutputEncoding = [Text.Encoding]::UTF8',
    WINDOWS_DIALOGS[kind],
    WINDOWS_OWNER,
    "if ($d.ShowDialog($owner) -ne 'OK') { exit 1 }",
    `$d.${kind === 'folder' ? 'SelectedPath' : 'FileName'}`,
  ].join('\n');
  const filter = filters.map(({ name, extensions }) => {
    const list = extensions.map((extension) => `*.${extension}`).join(';');
    return `${name}|${list}`;
  });
  return {
    command: 'powershell.exe',
    args: ['-NoProfile', '-STA', '-Command', script],
    env: {
      KB_TITLE: title,
      KB_NAME: defaultName,
      KB_FOLDER: folder ?? '',
      KB_FILTER: filter.join('|'),
      KB_OWNER: String(ownerPid ?? ''),
    },
  };
}
