import { lstat, mkdir, mkdtemp, readFile, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { resolveDataRoot } from '#base/paths/data-root.js';
import { createClaudeBridge } from './claude-bridge.js';

const root = await mkdtemp(join(tmpdir(), 'claude-bridge-'));
afterAll(() => rm(root, { recursive: true }));

let homeDir: string;
let settingsPath: string;
beforeEach(async () => {
  homeDir = await mkdtemp(join(root, 'home-'));
  settingsPath = join(homeDir, '.claude', 'settings.json');
});

const openBridge = (options: Partial<Parameters<typeof createClaudeBridge>[0]> = {}) =>
  createClaudeBridge({ homeDir, dataRoot: resolveDataRoot({}, process.platform, homeDir), ...options });

test('without the assistant nothing is created', async () => {
  const bridge = openBridge();
  expect(await bridge.configureMcpBridge()).toEqual({ success: false, error: 'Claude Code not detected' });
  expect(bridge.detectClaudeCode()).toEqual({
    detected: false,
    configPath: null,
    hasKestrelbayConfig: false,
    settingsPath,
  });
  await expect(stat(join(homeDir, '.claude'))).rejects.toThrow('ENOENT');
});

test('a registration changes its own entry only, behind the link and under the rights that the user chose', async () => {
  const target = join(homeDir, 'dotfiles.json');
  const others = {
    model: 'opus',
    mcpServers: { notes: { command: 'notes' }, kestrelbay: { command: 'old' } },
  };
  await writeFile(target, JSON.stringify(others), { mode: 0o600 });
  await mkdir(join(homeDir, '.claude'));
  await symlink(target, settingsPath);

  const bridge = openBridge();
  const registration = await bridge.configureMcpBridge();
  expect(registration).toMatchObject({ success: true, settingsPath });
  const { bridgePath } = registration as { bridgePath: string };
  expect((await stat(bridgePath)).isFile()).toBe(true);

  const entry = { command: 'node', args: [bridgePath.replaceAll('\\', '/')] };
  const written = await readFile(target, 'utf8');
  expect(JSON.parse(written)).toEqual({ ...others, mcpServers: { ...others.mcpServers, kestrelbay: entry } });
  expect((await lstat(settingsPath)).isSymbolicLink()).toBe(true);
  expect((await stat(target)).mode & 0o777).toBe(0o600);
  expect(bridge.detectClaudeCode()).toMatchObject({ configPath: settingsPath, hasKestrelbayConfig: true });
  // The assistant reads its servers here.
  const statePath = join(homeDir, '.claude.json');
  expect(JSON.parse(await readFile(statePath, 'utf8')).mcpServers).toEqual({ kestrelbay: entry });
  await writeFile(statePath, '{"projects": {');
  expect(await bridge.configureMcpBridge()).toMatchObject({ success: false });
  expect(await readFile(statePath, 'utf8')).toBe('{"projects": {');
  expect(bridge.detectClaudeCode()).toMatchObject({ hasKestrelbayConfig: false });
});

test.each(['{"model": ', '[]', '{"mcpServers": ["notes"]}'])('refuses and keeps %j', async (content) => {
  await mkdir(join(homeDir, '.claude'));
  await writeFile(settingsPath, content);
  const bridge = openBridge();
  expect(await bridge.configureMcpBridge()).toMatchObject({ success: false, error: expect.any(String) });
  expect(await readFile(settingsPath, 'utf8')).toBe(content);
  expect(bridge.detectClaudeCode()).toMatchObject({ detected: true, hasKestrelbayConfig: false });
});

test('the bridge learns where the data lies that are not in the usual place', async () => {
  await mkdir(join(homeDir, '.claude'));
  const dataRoot = join(homeDir, 'elsewhere');
  await openBridge({ dataRoot }).configureMcpBridge();
  const { mcpServers } = JSON.parse(await readFile(settingsPath, 'utf8'));
  expect(mcpServers.kestrelbay.env).toEqual({ KESTRELBAY_DATA_ROOT: dataRoot });
});

test('keeps a link whose target is away', async () => {
  await mkdir(join(homeDir, '.claude'));
  await symlink(join(homeDir, 'unmounted', 'settings.json'), settingsPath);
  expect(await openBridge().configureMcpBridge()).toMatchObject({ success: false });
  expect((await lstat(settingsPath)).isSymbolicLink()).toBe(true);
});

test('a missing bridge script is not registered', async () => {
  await mkdir(join(homeDir, '.claude'));
  const bridge = openBridge({ bridgePath: join(homeDir, 'index.js') });
  expect(await bridge.configureMcpBridge()).toEqual({
    success: false,
    error: 'MCP bridge not found at expected path',
  });
  await expect(stat(settingsPath)).rejects.toThrow('ENOENT');
});
