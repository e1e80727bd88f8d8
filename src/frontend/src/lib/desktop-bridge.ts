/** What the desktop offers the interface beyond its API. Absent when the interface runs as a plain web page. */
export type DesktopBridge = {
  isConfigured(): Promise<boolean>;
  getAppVersion(): Promise<string>;
  getUpdateStatus(): Promise<UpdateState>;
  checkForUpdate(): Promise<UpdateCheck>;
  installUpdate(): Promise<{ ok: boolean; url?: string; error?: string }>;
  /**
   * Gives nothing back to unsubscribe with, unlike `onPrepareScreenshot` and
   * `onRestoreScreenshot`, which return a function.
   */
  onUpdateEvent(listener: (kind: string, payload: unknown) => void): void;
  onServerStatus(listener: (status: { type: string; error?: string }) => void): void;
  removeAllListeners(event: string): void;
  platform: string;
  forceWindowFocus(): Promise<{ success: boolean; error?: string }>;
  captureRendererScreenshot(): Promise<string | null>;
  onPrepareScreenshot(listener: () => void): () => void;
  onRestoreScreenshot(listener: () => void): () => void;
  selectDirectory(title?: string): Promise<string | null>;
  copyImageToClipboard(image: { absPath?: string; dataUrl?: string }): Promise<ImageResult>;
  saveImageAs(image: {
    defaultName?: string;
    ext?: string;
    text?: string;
    base64?: string;
  }): Promise<ImageResult>;
  revealPath(path: string): Promise<ImageResult>;
};

/**
 * `releaseNotes` can hold nothing but null, so there is no text to show from it.
 */
export type AvailableUpdate = { version: string; releaseDate: string | null; releaseNotes: null };

export type UpdateState = {
  checking: boolean;
  available: AvailableUpdate | null;
  error: string | null;
  lastCheckedAt: string | null;
};

/**
 * Every field is optional, so a missing `ok` does not by itself mean failure: look at `skipped`
 * too.
 */
export type UpdateCheck = {
  skipped?: 'dev' | 'disabled';
  ok?: boolean;
  result?: AvailableUpdate | null;
  error?: string;
};

/**
 * `canceled` stands apart from `error`, so that a caller can tell the two outcomes from each
 * other.
 */
export type ImageResult = { ok: boolean; path?: string; canceled?: boolean; error?: string };

/**
 * Declares the property for the type checker only and creates nothing at run time.
 */
declare global {
  interface Window {
    kestrelbay?: DesktopBridge;
  }
}

/**
 * Callers must handle undefined, which is what a plain web page gets.
 */
export function getDesktopBridge(): DesktopBridge | undefined {
  return window.kestrelbay;
}
