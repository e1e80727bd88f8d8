/*
 * Exercises consent, cleanup and the structural summary against one temporary logs folder and,
 * where time matters, a fixed clock. The folder is shared by all tests and goes after the last
 * one. The first test lists its whole content, so it has to run before another test writes there.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { buildStructuralDiagnosticSummary, writeStructuralDiagnosticSummary } from './diagnostic-summary.js';
import { getEffectiveDiagnosticsConsent, validateDiagnosticsConsent } from './diagnostics-consent.js';
import { clearDiagnosticSummaries, removeLegacyRawCaptures } from './exact-cleanup.js';

const logsDir = await mkdtemp(join(tmpdir(), 'privacy-'));
afterAll(() => rm(logsDir, { recursive: true }));

const nowMs = Date.parse('2026-03-01T12:00:00Z');
const disabled = { enabled: false, expiresAt: null };

test('deletes the old captures by exact name and goes on after a failure', async () => {
  // A folder in place of the first file on the list makes its removal fail, so the later removal
  // of last-prompt.txt proves that the loop went on. The second name on the list is never created
  // and must show up in neither result.
  await mkdir(join(logsDir, 'last-chat-payload.json'));
  await writeFile(join(logsDir, 'last-prompt.txt'), 'private');
  await writeFile(join(logsDir, 'last-prompt.txt.bak'), 'the owner’s copy');

  const { removed, errors } = await removeLegacyRawCaptures({ logsDir });
  expect(removed).toEqual(['last-prompt.txt']);
  // The error code can differ between systems, so only its leading E is fixed.
  expect(errors).toMatchObject([{ basename: 'last-chat-payload.json', code: expect.stringMatching(/^E/) }]);
  expect(await readdir(logsDir)).toEqual(['last-chat-payload.json', 'last-prompt.txt.bak']);
  await expect(removeLegacyRawCaptures({ logsDir: 'logs' })).rejects.toThrow('absolute logsDir');
});

// Each value passes the checks that come before the one it is meant to fail. The fifth expires
// exactly at nowMs, which already counts as past, and the sixth is one millisecond over the 24
// hours.
test.each([
  [[], 'must be an object'],
  [{ enabled: 'true' }, 'must be true or false'],
  [{ enabled: true, expiresAt: ' ' }, 'expiresAt is required'],
  [{ enabled: true, expiresAt: 'soon' }, 'valid timestamp'],
  [{ enabled: true, expiresAt: '2026-03-01T12:00:00Z' }, 'in the future'],
  [{ enabled: true, expiresAt: '2026-03-02T12:00:00.001Z' }, 'cannot exceed 24 hours'],
])('refuses the consent %j', (value, error) => {
  expect(validateDiagnosticsConsent(value, { nowMs, profileId: 'ana' })).toEqual({
    ok: false,
    error: expect.stringContaining(error),
  });
});

test('a consent holds for the profile that gave it, until it expires', () => {
  // 14:00 at +02:00 is 12:00 UTC, exactly 24 hours after nowMs and so the longest consent
  // accepted. The result holds the time in UTC and the active profile instead of the one named
  // here.
  const given = { enabled: true, expiresAt: '2026-03-02T14:00:00+02:00', profileId: 'somebody' };
  const result = validateDiagnosticsConsent(given, { nowMs, profileId: 'ana' });
  const stored = { enabled: true, expiresAt: '2026-03-02T12:00:00.000Z', profileId: 'ana' };
  expect(result).toEqual({ ok: true, value: stored });

  expect(getEffectiveDiagnosticsConsent(stored, { nowMs, profileId: 'ana' })).toEqual(stored);
  expect(getEffectiveDiagnosticsConsent(stored, { nowMs, profileId: 'ben' })).toEqual(disabled);
  // Without an active profile even a valid stored consent counts as none.
  expect(getEffectiveDiagnosticsConsent(stored, { nowMs })).toEqual(disabled);
  // 86,400,000 ms is one day, which puts the clock exactly on expiresAt, the first moment at which
  // the consent no longer holds.
  const nextDay = { nowMs: nowMs + 86_400_000, profileId: 'ana' };
  expect(getEffectiveDiagnosticsConsent(stored, nextDay)).toEqual(disabled);
});

test('the summary of a chat request holds its shape and nothing of its content', async () => {
  const summary = buildStructuralDiagnosticSummary({
    nowMs,
    req: {
      path: '/api/claude-chat',
      body: {
        model: 'secret-model',
        messages: [
          { role: 'user', content: [{ type: 'image', source: 'x' }, { text: 'twelve chars' }] },
          { role: 'secret-role', content: 'secret' },
        ],
        tools: [{ name: 'secret-tool' }, { function: { name: 'secret-tool' } }, { description: 'secret' }],
      },
    },
    memory: {
      reason: 'secret reason',
      piecesCount: -4,
      injectedTokens: 12.7,
      layers: [
        { name: 'timelineHint', tokenEstimate: 30 },
        { name: 'secret-layer', tokenEstimate: Number.NaN },
      ],
    },
  });
  // The whole object is compared, so a further field with a value would fail the test. The image
  // adds nothing to the first length, leaving 12 for its text; three tools are counted but only
  // two have a name; -4 becomes 0, 12.7 becomes 12 and NaN becomes 0.
  expect(summary).toEqual({
    schemaVersion: 2,
    capturedAt: '2026-03-01T12:00:00.000Z',
    route: 'claude-chat',
    provider: 'anthropic',
    model: { present: true, identifierLength: 12 },
    request: {
      messageCount: 2,
      roles: ['user', 'other'],
      contentLengths: [12, 6],
      toolCount: 3,
      namedToolCount: 2,
    },
    memory: {
      skipped: false,
      reason: 'other',
      piecesCount: 0,
      injectedTokens: 12,
      layers: [
        { category: 'timeline-hint', tokenEstimate: 30 },
        { category: 'other', tokenEstimate: 0 },
      ],
    },
  });

  const path = await writeStructuralDiagnosticSummary({ logsDir, summary });
  expect(JSON.parse(await readFile(path, 'utf8'))).toEqual(summary);
  // Finding the file shows that the writer and the cleanup agree on its name.
  const { removed } = await clearDiagnosticSummaries({ logsDir });
  expect(removed).toEqual(['conversation-diagnostic-summary.json']);
});

test('routes outside the list are not named', () => {
  const req = { path: '/api/chat/stream' };
  const memory = { skipped: true, reason: 'skipMemoryBundle' };
  expect(buildStructuralDiagnosticSummary({ req, memory })).toMatchObject({
    route: 'other',
    provider: 'other',
    memory: { skipped: true, reason: 'skip-memory-bundle', layers: [] },
  });
});
