/** What only the desktop can do for the interface, and the events that it sends. */
export type DesktopBridge = {
  isConfigured(): Promise<boolean>;
  getUpdateStatus(): Promise<UpdateState>;
  checkForUpdate(): Promise<UpdateCheckResult>;
  /** Opens the download page; nothing is downloaded or installed. */
  installUpdate(): Promise<{ ok: true; url: string } | { ok: false; error: string }>;
  onUpdateEvent(callback: (kind: UpdateEventKind, payload: unknown) => void): () => void;
  onServerStatus(callback: (status: ServerStatus) => void): () => void;
  /** Ends what `onServerStatus` has begun, which is called `SERVER_STATUS_EVENT` here. */
  removeAllListeners(eventName: string): void;
  /** Node's name of the operating system, such as "darwin". */
  platform: string;
  getAppVersion(): Promise<string>;
  /** Starts the application anew with the choice of profiles, where backups are brought back, too: this one, if any. */
  openProfiles(backupPath?: string): Promise<void>;
  /** Called when the user has asked for the profiles by the menu or its keys while an answer is on its way. */
  onProfilesWanted(callback: () => void): () => void;
  forceWindowFocus(): Promise<{ success: boolean; error?: string }>;
  /** The visible page as a PNG data address; null when that failed. Missing where the page stands in the user's own browser. */
  captureRendererScreenshot?(): Promise<string | null>;
  /** Called right before a capture, so that floating panels can hide, and right after it. */
  onPrepareScreenshot(callback: () => void): () => void;
  onRestoreScreenshot(callback: () => void): () => void;
  selectDirectory(title?: string): Promise<string | null>;
  copyImageToClipboard(image: { absPath?: string; dataUrl?: string }): Promise<ImageActionResult>;
  saveImageAs(image: ImageToSave): Promise<ImageActionResult>;
  revealPath(absolutePath: string): Promise<ImageActionResult>;
};

/** The name under which the interface finds the bridge on its window; missing in a plain browser. */
export const DESKTOP_BRIDGE = 'kestrelbay';

export const SERVER_STATUS_EVENT = 'server-status';
export const PROFILES_WANTED_EVENT = 'profiles-wanted';

export type ServerStatus =
  | {
      type: 'server-ready';
      port: number;
      mode: 'embedded-real';
      features: Record<string, boolean>;
      timestamp: string;
    }
  | { type: 'server-start-error'; error: string; timestamp: string };

export const UPDATE_EVENTS = [
  'update:checking',
  'update:available',
  'update:not-available',
  'update:error',
] as const;
export type UpdateEventKind = (typeof UPDATE_EVENTS)[number];

export type AvailableUpdate = { version: string; releaseDate: string; releaseNotes: null };

export type UpdateState = {
  checking: boolean;
  available: AvailableUpdate | null;
  /** Always false and null: updates are announced, never fetched. */
  downloaded: false;
  downloadedFile: null;
  error: string | null;
  lastCheckedAt: string | null;
};

export type UpdateCheckResult =
  | { skipped: 'dev' | 'disabled' }
  | { ok: true; result: AvailableUpdate | null }
  | { ok: false; error: string };

export type ImageToSave = { defaultName?: string; ext?: string; text?: string; base64?: string };

export type ImageActionResult =
  { ok: true; path?: string } | { ok: false; error: string } | { ok: false; canceled: true };
