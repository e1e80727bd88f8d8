import { LOOPBACK_HOSTS } from '#shared/values/outside-address.js';
import { getAudience, isOutside } from '#store/privacy/audience.js';
import { AUDIENCE_HEADER, AUTH_HEADER, getApiToken } from '../../../security/api-auth.js';
import { rendererApiOriginState } from '../../../security/bound-api-origin.js';
import { getPatientAgent } from './patient-agent.js';

type ApiFetchOptions = {
  /** The port on which this process's own server has been seen listening. */
  getPort: () => number | null;
  getToken?: () => string;
};

/** The system's calls to its own API. Give it a path such as `/api/chat`; every other address is refused. */
export const apiFetch = createApiFetch({ getPort: rendererApiOriginState.getPort });

export function createApiFetch({ getPort, getToken = getApiToken }: ApiFetchOptions) {
  return async function apiFetch(address: string | URL, init: RequestInit = {}): Promise<Response> {
    const port = getPort();
    if (port === null) throw new Error('The API server is not listening');
    const url = resolveOwnAddress(address, port);
    if (!url) throw new Error("apiFetch reaches only this application's own API");

    const headers = new Headers(init.headers);
    headers.set(AUTH_HEADER, getToken());
    if (isOutside()) headers.set(AUDIENCE_HEADER, getAudience());
    const options = {
      ...init,
      headers,
      // A followed redirect would carry the token along to wherever it points.
      redirect: 'manual' as const,
      dispatcher: await getPatientAgent(),
    };
    // Node's fetch takes an agent, of which the standard's types know nothing.
    return fetch(url, options as RequestInit);
  };
}

/**
 * Null for anything but the own server. The answer always names 127.0.0.1, where it listens: another program may
 * hold the same port on `::1`, to which "localhost" can lead.
 */
function resolveOwnAddress(address: string | URL, port: number): URL | null {
  const ownOrigin = `http://127.0.0.1:${port}`;
  if (!URL.canParse(String(address), ownOrigin)) return null;
  const url = new URL(address, ownOrigin);
  const isOwn =
    url.protocol === 'http:' &&
    LOOPBACK_HOSTS.has(url.hostname) &&
    Number(url.port || 80) === port &&
    url.username === '' &&
    url.password === '';
  if (!isOwn) return null;
  url.hostname = '127.0.0.1';
  return url;
}
