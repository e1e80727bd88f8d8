/*
 * Checks where the local encryption key is kept and what becomes of secrets while the credential
 * store is late, missing or locked. Each test gets an empty folder, in which it may place a plain
 * key file, a sealed one or both. A fake store is then steered through flags, and the tests look
 * at the key that is used and the files that are left. Calling `createMachine` twice in a test
 * acts as a restart, since both share the folder.
 */
import { chmodSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { createEncryptionUtils } from './local-encryption.js';

const KEY = Buffer.alloc(32, 1);
const OTHER_KEY = Buffer.alloc(32, 2);

const root = mkdtempSync(join(tmpdir(), 'encryption-'));
afterAll(() => rmSync(root, { recursive: true }));
let userDataDir: string;
beforeEach(() => {
  userDataDir = mkdtempSync(join(root, 'case-'));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

/** A credential store that has not answered yet, is unavailable or locked as the test says. */
function createMachine() {
  // The store looks at these flags on each call, so a test can change them after the utilities are
  // created.
  const machine = { hasAnswered: true, isAvailable: true, isLocked: false };
  const utils = createEncryptionUtils({
    userDataDir,
    credentials: {
      unlock: async () => {},
      hasAnswered: () => machine.hasAnswered,
      isAvailable: () => machine.hasAnswered && machine.isAvailable,
      seal,
      // Only opening fails while locked; sealing still works. That allows the case of a store that
      // refuses what it has just sealed.
      open(sealed) {
        if (machine.isLocked) throw new Error('locked');
        return sealed.toString().replace('sealed:', '');
      },
    },
  });
  return { machine, ...utils };
}

/**
 * Readable on purpose: a test can build the expected sealed file itself and compare its bytes.
 */
const seal = (text: string) => Buffer.from(`sealed:${text}`);
const writePlainKey = (key: Buffer) => writeFileSync(join(userDataDir, '.local.key'), key);
/**
 * The sealed file holds the key as hex text, the plain one its raw bytes.
 */
const writeSealedKey = (key: Buffer) =>
  writeFileSync(join(userDataDir, '.local.key.enc'), seal(key.toString('hex')));
const keyFiles = () => readdirSync(userDataDir).sort();

const PLAIN = '.local.key';
const SEALED = '.local.key.enc';

// In each row, `used` is the key expected back, with null for an empty buffer, and `left` names
// the files that remain. A plain file may go only when the sealed one has been shown to open to
// the same key; a different plain key stays, as it may be needed for older secrets.
test.each([
  { state: 'plain', plain: KEY, used: KEY, left: [SEALED] },
  { state: 'sealed', sealed: KEY, used: KEY, left: [SEALED] },
  { state: 'sealed, identical plain copy', sealed: KEY, plain: KEY, used: KEY, left: [SEALED] },
  { state: 'sealed, another plain key', sealed: KEY, plain: OTHER_KEY, used: KEY, left: [PLAIN, SEALED] },
  { state: 'sealed, store refuses', sealed: KEY, isLocked: true, used: null, left: [SEALED] },
  {
    state: 'sealed, store refuses, plain key',
    sealed: KEY,
    plain: OTHER_KEY,
    isLocked: true,
    used: OTHER_KEY,
    left: [PLAIN, SEALED],
  },
  {
    state: 'plain, store refuses what it sealed',
    plain: KEY,
    isLocked: true,
    used: KEY,
    left: [PLAIN, SEALED],
  },
  { state: 'sealed, no store', sealed: KEY, isAvailable: false, used: null, left: [SEALED] },
  { state: 'plain, no store', plain: KEY, isAvailable: false, used: KEY, left: [PLAIN] },
  { state: 'sealed, too early', sealed: KEY, hasAnswered: false, used: null, left: [SEALED] },
])('key files: $state', ({ state: _, plain, sealed, used, left, ...machineState }) => {
  if (plain) writePlainKey(plain);
  if (sealed) writeSealedKey(sealed);
  const { machine, getOrCreateLocalKey } = createMachine();
  Object.assign(machine, machineState);

  // The first call may move the key from one file to the other, and the second must still find the
  // same one.
  for (const _call of ['first', 'second']) expect(getOrCreateLocalKey()).toEqual(used ?? Buffer.alloc(0));
  expect(keyFiles()).toEqual(left);
  // A sealed key that was already there must not be rewritten, whatever the store answers.
  if (sealed) expect(readFileSync(join(userDataDir, SEALED))).toEqual(seal(sealed.toString('hex')));
});

test('a key made before the credential store answers moves into the credential store afterwards', () => {
  const { machine, encryptLocal, decryptLocal } = createMachine();
  machine.hasAnswered = false;
  const secret = encryptLocal('token');
  expect(keyFiles()).toEqual([PLAIN]);
  // Windows has no such permission bits to compare.
  if (process.platform !== 'win32') expect(statSync(join(userDataDir, PLAIN)).mode & 0o777).toBe(0o600);

  machine.hasAnswered = true;
  expect(decryptLocal(secret)).toBe('token');
  expect(keyFiles()).toEqual([SEALED]);
});

test.skipIf(process.platform === 'win32')('an older key file is closed to other accounts', async () => {
  writePlainKey(KEY);
  chmodSync(join(userDataDir, PLAIN), 0o644);
  const { machine, getOrCreateLocalKey } = createMachine();
  // Without a store the key stays in its plain file, so there is still a mode to look at.
  machine.isAvailable = false;
  expect(getOrCreateLocalKey()).toEqual(KEY);
  // Polled because the mode may change only after the key has been returned.
  await expect.poll(() => statSync(join(userDataDir, PLAIN)).mode & 0o777).toBe(0o600);
});

test('a locked credential store costs no secret and recovers without a restart', () => {
  const secret = createMachine().encryptLocal('token');
  // A second run over the same folder: it has to get the key from the sealed file and cannot have
  // it in memory.
  const { machine, encryptLocal, decryptLocal } = createMachine();
  machine.isLocked = true;
  expect(decryptLocal(secret)).toBe('');
  // Reading gives an empty text, but sealing must throw, so that the caller does not take a secret
  // for stored.
  expect(() => encryptLocal('new')).toThrow(/^Local encryption unavailable/);

  machine.isLocked = false;
  expect(decryptLocal(secret)).toBe('token');
});

test('what a run seals stays readable in it, also when the credential store opens another key meanwhile', () => {
  writePlainKey(OTHER_KEY);
  writeSealedKey(KEY);
  const { machine, encryptLocal, decryptLocal } = createMachine();
  machine.isLocked = true;
  // Sealed with the plain key, as the other one cannot be opened yet. Once it can, the earlier key
  // must still be tried.
  const secret = encryptLocal('token');
  machine.isLocked = false;
  expect(decryptLocal(secret)).toBe('token');
});

test('a sealed value opens to its text, in a new form each time, and not at all once it is damaged', () => {
  const { encryptLocal, decryptLocal } = createMachine();
  const sealed = encryptLocal('Schlüssel');
  // The parts are a version, 12 bytes of IV, the ciphertext and a tag of 16 bytes, which make 16
  // and 22 base64 characters, the latter with "==" behind.
  expect(sealed).toMatch(/^v1:[\w+/]{16}:[\w+/=]+:[\w+/]{22}==$/);
  expect(encryptLocal('Schlüssel')).not.toBe(sealed);
  expect(decryptLocal(sealed)).toBe('Schlüssel');
  // Text without the form of a sealed value comes back as it is.
  expect(decryptLocal('stored before sealing')).toBe('stored before sealing');

  const [version, iv, ciphertext, tag] = sealed.split(':') as [string, string, string, string];
  const changed = Buffer.from(ciphertext, 'base64');
  changed[0]! ^= 1;
  // Four correct bytes of the tag must not be enough, as a shorter tag is far easier to hit by
  // chance.
  const shortTag = Buffer.from(tag, 'base64').subarray(0, 4).toString('base64');
  for (const damaged of [
    [version, iv, changed.toString('base64'), tag],
    [version, iv, ciphertext, shortTag],
    [version, iv, ciphertext],
  ]) {
    expect(decryptLocal(damaged.join(':'))).toBe('');
  }
});

test('a cut-off key file is neither used nor sealed', () => {
  // 31 bytes instead of 32. The file must also stay in place and not be replaced by a new key.
  writePlainKey(KEY.subarray(1));
  expect(() => createMachine().encryptLocal('token')).toThrow(/^Local encryption failed \(/);
  expect(keyFiles()).toEqual([PLAIN]);
});
