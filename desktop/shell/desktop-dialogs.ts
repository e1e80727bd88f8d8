import { basename } from 'node:path';
import { toPortableFileName } from '#shared/texts/portable-file-name.js';
import type { DesktopShell, ShellDialogs, ShellPickOptions, ShellWindow } from './desktop-shell.js';
import type { PageChannel, PageQuestion } from './session/page-channel.js';
import { type FileDialog, findFileDialogProgram, showFileDialog } from './system/file-dialogs.js';
import { askForPath } from './system/page-dialogs.js';

/** On Linux, file dialogs belong to no window of another program, and lie behind it once that is clicked. */
const CAN_BE_HIDDEN = process.platform === 'linux';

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
    const { window, title = DEFAULT_TITLES[kind], folder, filters = [] } = options;
    // The name may come from a page, which has no say in the folder. Windows opens no dialog with one that it refuses.
    const dialog = {
      kind,
      title,
      defaultName: toPortableFileName(basename(defaultName)),
      folder,
      filters,
      ownerPid: browserPidOf(window),
    };
    const program = findFileDialogProgram();
    if (!program) return askForPath(pageOf(window), dialog);
    for (;;) {
      // Whoever asks again does not see the first one any more. The new one opens in front.
      openDialog.abort();
      const shown = new AbortController();
      openDialog = shown;
      const chosen = showFileDialog(program, dialog, shown.signal).then((path) => ({ path }));
      const channel = CAN_BE_HIDDEN ? channelOf(window) : null;
      const answer = await Promise.race([
        chosen,
        ...(channel ? [askIfHidden(channel, title, shown.signal)] : []),
      ]);
      shown.abort();
      if (answer !== 'again') return answer.path;
    }
  }

  /** Settles when the user has come back to the window, and wants the dialog in front of it or no more at all. */
  async function askIfHidden(channel: PageChannel, title: string, signal: AbortSignal) {
    const isWanted = await channel.ask({ kind: 'hidden-dialog', title }, signal);
    return isWanted === true ? 'again' : { path: null };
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
