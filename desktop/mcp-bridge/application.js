import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, parse } from 'node:path';

const NOT_RUNNING = 'Kestrelbay is not running. Work on without it: the user may start it at any time.';

/**
 * Asks the running application, in the name of the program that `describeSender` tells of in headers. What is thrown here
 * reaches that program as a failed tool call.
 */
export function connectToApplication(describeSender) {
  /** The one that was open when this began. Whatever comes later belongs there, and the application refuses it elsewhere. */
  let profileId;
  // The assistant may call its first tool much later.
  findProfile().catch(() => {});

  async function findProfile() {
    if (!profileId) {
      const { id } = await ask('/api/active-profile');
      profileId ??= id;
    }
    return profileId;
  }

  async function call(path, init = {}) {
    // See `src/shared/application/profile-header.ts`.
    const owner = { 'kestrelbay-profile': encodeURIComponent(await findProfile()) };
    return ask(path, { ...init, headers: { ...toHeaders(describeSender()), ...owner } });
  }

  return {
    /** Parameters without a value are left out. */
    get(path, parameters = {}) {
      const given = Object.entries(parameters).filter(([, value]) => value !== undefined);
      return call(given.length > 0 ? `${path}?${new URLSearchParams(given)}` : path);
    },
    post: (path, body) => call(path, { method: 'POST', body: JSON.stringify(body) }),
  };
}

async function ask(path, init = {}) {
  const { port, token } = await findApplication();
  const response = await fetch(`http://127.0.0.1:${port}${path}`, {
    ...init,
    headers: { ...init.headers, 'content-type': 'application/json', 'x-kestrelbay-auth': token },
  }).catch(() => {
    throw new Error(NOT_RUNNING);
  });
  const answer = await response.json().catch(() => ({}));
  if (response.ok) return answer;
  const reasons = [answer.error, answer.details, answer.suggestion].filter(Boolean).join(' ');
  throw new Error(`Kestrelbay answered ${response.status}: ${reasons}`);
}

/** A header holds no other letters, and the call would fail. */
function toHeaders(fields) {
  return Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [name, value.replaceAll(/[^\x20-\xff]/g, '?')]),
  );
}

/** Port and token are new at every start of the application, so they are read anew for every call. */
async function findApplication() {
  const logsDir = join(dataRoot(), 'logs');
  try {
    const [port, token] = await Promise.all(
      ['server-port', 'server-auth'].map((name) => readFile(join(logsDir, name), 'utf8')),
    );
    return { port: port.trim(), token: token.trim() };
  } catch {
    throw new Error(NOT_RUNNING);
  }
}

/** The same rule as in the application, `src/backend/base/paths/data-root.ts`. */
function dataRoot() {
  const home = homedir();
  return (
    process.env.KESTRELBAY_DATA_ROOT?.trim() ||
    join(process.platform === 'win32' ? parse(home).root : home, 'Kestrelbay')
  );
}
