import { createRequire } from 'node:module';
import { text } from 'node:stream/consumers';
import { startNode } from '#base/processes/start-node.js';

const SERVICE = 'Kestrelbay';
const ACCOUNT = 'Sealing key';

/**
 * Makes a key only where it is told to: some keyrings seem empty while they are locked, and the new one would replace the old.
 * The kernel's keyring, the other choice on Linux, forgets everything when the machine restarts.
 */
const SCRIPT = `
  const [, keyring, service, account, mayCreate] = process.argv;
  const { Entry } = require(keyring);
  const entry = new Entry(service, account, { linux: { store: 'secret-service' } });
  let key = entry.getSecret();
  if (!key && mayCreate) {
    entry.setSecret(require('node:crypto').randomBytes(32));
    key = entry.getSecret();
  }
  process.stdout.write(Buffer.from(key ?? []).toString('hex'));
`;

/**
 * Reads the key that the system's keyring keeps for this user account; null when it has none. A locked keyring has the user
 * type a password first, and its client stands still meanwhile: so that is a process of its own, which can be ended.
 */
export async function askKeyring({ mayCreateKey }: { mayCreateKey: boolean }): Promise<Buffer | null> {
  const keyring = createRequire(import.meta.url).resolve('@napi-rs/keyring');
  const args = ['-e', SCRIPT, keyring, SERVICE, ACCOUNT, ...(mayCreateKey ? ['create'] : [])];
  const client = startNode(args, { stdio: ['ignore', 'pipe', 'ignore'] });
  const ended = new Promise<number | null>((resolve, reject) => {
    client.once('error', reject);
    client.once('close', resolve);
  });
  const [key, exitCode] = await Promise.all([text(client.stdout!), ended]);
  if (exitCode !== 0) throw new Error('The keyring does not open');
  return key ? Buffer.from(key, 'hex') : null;
}
