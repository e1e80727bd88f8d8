import { expect, test } from 'vitest';
import { openPage } from '../../../../desktop/testing/browser.js';
import { servePage } from '../../../../desktop/testing/serve-page.js';
import type { ExportPreview, ExportPreviewRequest } from '../../../shared/claude-code-export.js';

const address = await servePage('src/frontend/src/app/testing/view-page.tsx');

function makePreview({ redactionCategories, includeLumora }: ExportPreviewRequest): ExportPreview {
  return {
    markdown: `Without ${redactionCategories.join() || 'nothing'}`,
    meta: {
      profileName: 'Ines',
      profileId: 'ines',
      keystoneCount: { identity: 3, style: 1, dos: 2, donts: 1, glossary: 0, total: 7 },
      hasLumoraBrief: true,
      installTarget: null,
      redactionStats: Object.fromEntries(redactionCategories.map((id) => [id, 2])),
      redactionCategoriesApplied: redactionCategories,
      includeLumoraApplied: includeLumora,
    },
    mcp: { targetPath: '/home/ines/.claude.json', snippet: '{}', alreadyRegistered: false, readError: null },
    staleness: {
      hasEverExported: true,
      isStale: true,
      daysSinceExport: 1,
      keystoneDelta: -1,
      lumoraBriefChanged: false,
    },
    redactionVocabulary: [{ id: 'money', label: 'Financial detail', desc: 'Income and debts.' }],
  };
}

test('edits of the text outlast the registration, and give way to a filter only when the user says so', async () => {
  const page = await openPage();
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const text = page.getByRole('textbox');
  await page.addInitScript('globalThis.VITE_SHOW_UNFINISHED = "1"');
  await page.route('**/api/export/claude-code/preview', (route) =>
    route.fulfill({ json: makePreview(route.request().postDataJSON()) }),
  );
  await page.route('**/api/export/claude-code/install-mcp', (route) =>
    route.fulfill({
      json: { ok: true, targetPath: '~/.claude.json', previouslyRegistered: false, otherServers: ['tides'] },
    }),
  );
  await page.goto(`${address}?view=exportClaudeCode`);
  await page
    .getByText('Last exported 1 day ago. 1 fewer keystone. Re-export to bring Claude Code back in sync.')
    .waitFor();

  await text.fill('My own words');
  const reloaded = page.waitForResponse('**/preview');
  await button('Install MCP entry').click();
  await page
    .getByText('kestrelbay-external registered in ~/.claude.json (1 other server preserved).')
    .waitFor();
  await (await reloaded).finished();
  await button('Refresh preview').and(page.locator(':enabled')).waitFor();
  expect(await text.inputValue()).toBe('My own words');

  await button('Privacy filters').click();
  expect(await button('Filters applied').isDisabled()).toBe(true);
  await page.getByLabel('Financial detail').check();
  await button('Apply privacy filters').click();
  await button('Cancel').click();
  expect(await text.inputValue()).toBe('My own words');
  await button('Apply privacy filters').click();
  await button('Replace').click();
  await page.getByText('2 keystones filtered').waitFor();
  expect(await text.inputValue()).toBe('Without money');

  await button('Save bundle to…').click();
  await page.getByText('Folder picker is only available in the desktop app.').waitFor();
});
