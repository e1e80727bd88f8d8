import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { cutText } from '#shared/texts/cut-text.js';
import { DAY_MS } from '#shared/values/durations.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { LocalEncryption } from '../../system/encryption/local-encryption.js';
import { createConnectionFile, type TwitterConnection } from './connection-file.js';
import { readXAnswer, requestTokens, requestX } from './x-api.js';

export type { TwitterConnection };

export type TwitterAuth = ReturnType<typeof createTwitterAuth>;

export type TwitterAuthOptions = LocalEncryption & { debugLog: DebugLog; getProfileDir: () => string };

const AUTH_FILENAME = 'twitter-auth.json';
const REFRESH_MARGIN_MS = 60_000;
/** A token lasts for hours. One that seems to last longer was given while the clock was ahead. */
const MAX_LIFETIME_MS = DAY_MS;

/**
 * By file, for all instances: a token that renews another may be good for one use only, so whoever comes meanwhile gets
 * the same answer.
 */
const refreshes = new Map<string, Promise<TwitterConnection>>();

/** Keeps the tokens of the profile's account on X, and makes requests in its name. They can only read. */
export function createTwitterAuth(options: TwitterAuthOptions) {
  const { debugLog, getProfileDir } = options;

  function authFilePath(): string | null {
    try {
      return join(getProfileDir(), AUTH_FILENAME);
    } catch {
      debugLog('[twitter-auth] no profile folder');
      return null;
    }
  }

  /** Asked again every time, as the folder follows the active profile. */
  function openFile() {
    const path = authFilePath();
    if (!path) throw new Error('No active profile');
    return createConnectionFile(path, options);
  }

  async function readAuth(): Promise<TwitterConnection | null> {
    return authFilePath() ? openFile().read() : null;
  }

  /** The connection with a token that holds for another minute at least. */
  function refreshAccessTokenIfNeeded(): Promise<TwitterConnection> {
    const path = authFilePath() ?? '';
    const underWay = refreshes.get(path);
    if (underWay) return underWay;
    const refresh = refreshIfNeeded().finally(() => refreshes.delete(path));
    refreshes.set(path, refresh);
    return refresh;
  }

  async function refreshIfNeeded(): Promise<TwitterConnection> {
    const connection = await readAuth();
    if (!connection?.accessToken) throw new Error('Not connected to Twitter');
    const { expiresAt, refreshToken, clientId = '' } = connection;
    const leftMs = (expiresAt ?? 0) - Date.now();
    if (!expiresAt || (leftMs > REFRESH_MARGIN_MS && leftMs <= MAX_LIFETIME_MS)) return connection;
    if (!refreshToken) {
      throw new Error('Access token expired and no refresh token stored — reconnect Twitter');
    }
    const renewed = await requestTokens(
      { grant_type: 'refresh_token', refresh_token: refreshToken, client_id: clientId },
      (status, body) => `Token refresh failed: HTTP ${status} ${cutText(body, 200)}`,
    );
    const tokens = {
      accessToken: renewed.accessToken,
      refreshToken: renewed.refreshToken ?? refreshToken,
      expiresAt: renewed.expiresAt,
    };
    // Meanwhile the user may have disconnected the account, or connected another one.
    const stored = await openFile().update((present) =>
      present.refreshToken === refreshToken ? { ...present, ...tokens } : null,
    );
    if (!stored?.accessToken) throw new Error('Not connected to Twitter');
    debugLog('[twitter-auth] access token renewed');
    return stored;
  }

  /** Asks the X API for `pathAndQuery`, such as `/tweets/search/recent?query=tea`. An `XApiError` tells a refusal. */
  async function callTwitterApi(pathAndQuery: string, options: RequestInit = {}): Promise<JsonRecord> {
    let response = await send();
    // Another request may have renewed the token just now.
    if (response.status === 401) {
      await response.body?.cancel();
      response = await send();
    }
    return readXAnswer(response, (status, body) => `Twitter API ${status}: ${cutText(body, 300)}`);

    async function send(): Promise<Response> {
      const { accessToken } = await refreshAccessTokenIfNeeded();
      const headers = new Headers({
        Authorization: `Bearer ${accessToken}`,
        'Content-Type': 'application/json',
      });
      for (const [name, value] of new Headers(options.headers)) headers.set(name, value);
      return requestX(`/2${pathAndQuery}`, { ...options, headers });
    }
  }

  return {
    authFilePath,
    readAuth,
    writeAuth: async (connection: TwitterConnection) => openFile().write(connection),
    /** Changes what is stored, if the account is still there. */
    updateAuth: async (change: (connection: TwitterConnection) => TwitterConnection | null) =>
      openFile().update(change),
    clearAuth: async () => {
      if (authFilePath()) await openFile().remove();
    },
    refreshAccessTokenIfNeeded,
    callTwitterApi,
  };
}
