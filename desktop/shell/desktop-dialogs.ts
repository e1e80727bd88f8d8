import { basename } from 'node:path';
import type { DesktopShell, ShellDialogs, ShellPickOptions, ShellWindow } from './desktop-shell.js';
import type { PageChannel, PageQuestion } from './session/page-channel.js';
import { type FileDialog, findFileDialogProgram, showFileDialog } from './system/file-dialogs.js';
import { askForPath } from './system/page-dialogs.js';

const DEFAULT_TITLES = { file: 'Choose a file', folder: 'Choose a folder', save: 'Save as' };

/** Dialogs of the system where it has them, else of a window's page; the clipboard is always the page's. */
export function createDesktopDialogs({
  channelOf,
  browserPidOf,
}: {
  /** The page that can ask the user; without a window, that of the window in front. */
  channelOf: (window?: ShellWindow) => PageChannel | null;
  /** The process whose window a dialog belongs to. */
  browserPidOf: (window?: ShellWindow) => number | undefined;
}): Pick<DesktopShell, 'dialogs' | 'clipboard'> {
  let openDialog = new AbortController();
  // Else it would outlive the application, and nobody would hear what is chosen in it.
  process.once('exit', () => openDialog.abort());

  function pageOf(window?: ShellWindow): PageChannel {
    const channel = channelOf(window);
    if (!channel) throw new Error('No window is open that could do this');
    return channel;
  }

  async function pick(kind: FileDialog['kind'], options: ShellPickOptions, defaultName = '') {
    const { window, title = DEFAULT_TITLES[kind], filters = [] } = options;
    // The name may come from a page, which has no say in the folder.
    const dialog = {
      kind,
      title,
      defaultName: basename(defaultName),
      filters,
      ownerPid: browserPidOf(window),
    };
    const program = findFileDialogProgram();
    if (!program) return askForPath(pageOf(window), dialog);
    // Whoever asks again does not see the first one any more. The new one opens in front.
    openDialog.abort();
    openDialog = new AbortController();
    return showFileDialog(program, dialog, openDialog.signal);
  }

  const dialogs: ShellDialogs = {
    pickFile: (options) => pick('file', options),
    pickFolder: (options) => pick('folder', options),
    pickSaveTarget: (options) => pick('save', options, options.defaultName),
    async showMessage({ window, type, title, message, detail }) {
      const channel = channelOf(window);
      if (channel) await channel.ask({ kind: 'message', title, message, detail, isError: type === 'error' });
      // A failure before the first window must still reach somebody.
      else console.error([title, message, detail].filter(Boolean).join('\n'));
    },
  };

  async function copy(content: Omit<Extract<PageQuestion, { kind: 'copy' }>, 'kind'>): Promise<void> {
    const answer = await pageOf().ask({ kind: 'copy', ...content });
    if (answer !== true) throw new Error(typeof answer === 'string' ? answer : 'The window was closed');
  }

  return {
    dialogs,
    clipboard: {
      writeText: (text) => copy({ text }),
      writeImage: (png) => copy({ imageBase64: Buffer.from(png).toString('base64') }),
    },
  };
}
