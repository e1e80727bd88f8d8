/** `POST /api/imports/twitter/oauth/start`, with the `clientId` of an X developer app. */
export type TwitterAuthorization = {
  /** The page on which the user allows the import; it opens in the system's browser. */
  authUrl: string;
  state: string;
  /** What the developer app must name as its callback. */
  redirectUri: string;
};

/** `GET /api/imports/twitter/status` */
export type TwitterStatus =
  | { connected: false }
  | {
      connected: true;
      /** Without the at sign. */
      username: string | null;
      userId: string | null;
      profileImageUrl: string | null;
      /** ISO 8601. */
      lastSyncAt: string | null;
      totalImported: number;
      /** Why the last import has read nothing. */
      problem?: string;
      /** What X charges for each tweet that is read, in US dollars. */
      pricePerTweet: number;
      /** What the user has allowed, separated by blanks. */
      scope: string | null;
      /** When the access token ends, in milliseconds since 1970. It is renewed by itself. */
      expiresAt: number | null;
    };

/** What an import from X has brought. The texts in `errors` tell why less came than there is. */
export type TwitterSync = {
  imported: number;
  skippedDuplicates: number;
  pagesFetched: number;
  errors: string[];
  username: string | null;
  userId: string | null;
};

export type TwitterArchiveImport = {
  imported: number;
  skippedRetweets: number;
  skippedDuplicates: number;
  mediaStaged: number;
  errors: string[];
  username: string | null;
  userId: string | null;
  cancelled: boolean;
};

/** What `GET /api/imports/twitter/sync-progress` streams during an import of either kind. */
export type TwitterImportProgressEvent =
  | { phase: 'starting'; message: string }
  | { phase: 'fetching'; current: number; total: number; message: string }
  | ({ phase: 'complete' } & (TwitterSync | TwitterArchiveImport))
  | { phase: 'error'; error: string };

/** `GET /api/imports/twitter/auto-import-check` */
export type TwitterAutoImportCheck = {
  autoImportEnabled: boolean;
  action: 'no-oauth' | 'disabled' | 'deferred-to-nightly' | 'importing' | 'skipped';
  reason: string;
};
