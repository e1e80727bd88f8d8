import type { Route } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage } from '../../../../../desktop/testing/browser.js';
import { servePage } from '../../../../../desktop/testing/serve-page.js';
import type { BioRecord } from '../../../../shared/bios.js';

const address = await servePage('src/frontend/src/app/testing/view-page.tsx');

const newBio = (id: string, more: Partial<BioRecord> = {}): BioRecord => ({
  id,
  title: '',
  preset: 'about-page',
  perspective: 'first-person',
  directive: '',
  sources: {
    wayfold: true,
    lumoraIdentity: true,
    keystones: true,
    timeline: true,
    projects: false,
    notebook: false,
  },
  draft: '',
  targetWords: null,
  createdAt: '2026-05-01T10:00:00.000Z',
  updatedAt: '2026-05-01T10:00:00.000Z',
  refinementHistory: [],
  ...more,
});

/** The screen over bios that live in this test. `held` keeps rewrites waiting until they are let go. */
async function openBios(...stored: BioRecord[]) {
  const bios = new Map(stored.map((bio) => [bio.id, bio]));
  const held: (() => void)[] = [];
  const rewrite = async (route: Route) => {
    const { id, instruction } = route.request().postDataJSON();
    await new Promise<void>((resolve) => held.push(resolve));
    const bio = bios.get(id)!;
    Object.assign(bio, { draft: `Written ${instruction ? `more ${instruction}` : 'anew'}.` });
    return route.fulfill({ json: { bio } });
  };
  const page = await openPage();
  await page.addInitScript('globalThis.VITE_SHOW_UNFINISHED = "1"');
  await page.route('**/api/bio**', (route) => {
    const bio = newBio('bio_new');
    bios.set(bio.id, bio);
    return route.fulfill({ status: 201, json: bio });
  });
  await page.route('**/api/bio/*', (route) => {
    const id = new URL(route.request().url()).pathname.split('/').at(-1)!;
    if (id === 'list') return route.fulfill({ json: { bios: [...bios.values()] } });
    if (id === 'generate' || id === 'refine') return rewrite(route);
    const bio = bios.get(id)!;
    if (route.request().method() === 'PATCH') Object.assign(bio, route.request().postDataJSON());
    return route.fulfill({ json: bio });
  });
  await page.goto(`${address}?view=bio`);
  const letGo = async () => {
    await expect.poll(() => held.length).toBeGreaterThan(0);
    held.pop()!();
  };
  return { page, bios, letGo };
}

test('look', async () => {
  const { page, letGo } = await openBios();
  page.setDefaultTimeout(20000);
  page.on('pageerror', (e) => console.log('PAGEERROR', e.message, e.stack?.slice(0, 800)));
  page.on('console', (m) => ['error', 'warning'].includes(m.type()) && console.log(m.type(), m.text().slice(0, 400)));
  const shot = (name: string) => page.screenshot({ path: `/tmp/20-studio-modals/bio-${name}.png` });
  await page.getByText('How shall others').waitFor();
  await shot('1');
  await page.getByRole('button', { name: 'New bio' }).click();
  await page.getByRole('textbox', { name: 'Draft' }).waitFor();
  await page.getByRole('button', { name: 'Generate' }).click();
  await shot('2');
  await letGo();
  await page.getByText('Written anew').waitFor();
  await shot('3');
});
test('look at export', async () => {
  const page = await openPage();
  page.setDefaultTimeout(20000);
  await page.addInitScript('globalThis.VITE_SHOW_UNFINISHED = "1"');
  await page.route('**/api/export/claude-code/preview', (route) => route.fulfill({ json: {
    markdown: '# About Ines\n\n- Sails', meta: { profileName: 'Ines', profileId: 'ines', keystoneCount: { identity: 3, style: 1, dos: 2, donts: 1, glossary: 0, total: 7 }, hasLumoraBrief: true, installTarget: '/home/ines/.claude/CLAUDE.md', redactionStats: { a: 2 }, redactionCategoriesApplied: ['a'], includeLumoraApplied: true },
    mcp: { targetPath: '/home/ines/.claude.json', snippet: '{\n  "mcpServers": {}\n}', alreadyRegistered: false, readError: null },
    staleness: { hasEverExported: true, isStale: true, daysSinceExport: 1, keystoneDelta: -1, lumoraBriefChanged: true },
    redactionVocabulary: [{ id: 'a', label: 'Mental health', desc: 'Diagnoses, therapy, moods.' }, { id: 'b', label: 'Financial detail', desc: 'Income and debts.' }],
  } }));
  await page.goto(`${address}?view=exportClaudeCode`);
  await page.getByText('Ines').first().waitFor();
  await page.getByRole('button', { name: 'Privacy filters', exact: true }).click();
  await page.screenshot({ path: `/tmp/20-studio-modals/export-1.png` });
  await page.mouse.move(700, 600); await page.mouse.wheel(0, 2000);
  await page.waitForTimeout(500);
  await page.screenshot({ path: `/tmp/20-studio-modals/export-2.png` });
});
