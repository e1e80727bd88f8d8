import type { ShellBounds, ShellEditingRole } from '../desktop-shell.js';

/** What draws a window: a browser, the user's own browser, or nothing in tests. */
export type WindowSurface = {
  load(url: string): Promise<void>;
  loadFile(path: string): Promise<void>;
  loadNotice(notice: { title: string; message: string }): Promise<void>;
  show(): void;
  hide(): void;
  focus(): void;
  focusPage(): void;
  minimize(): void;
  restore(): void;
  maximize(): void;
  setBounds(bounds: ShellBounds): void;
  openDeveloperTools(): void;
  edit(command: ShellEditingRole): void;
  send(channel: string, payload: unknown[]): void;
  capture(): Promise<Uint8Array>;
  replaceMisspelling(word: string): void;
  addWordToDictionary(word: string): void;
  close(): void;
};
