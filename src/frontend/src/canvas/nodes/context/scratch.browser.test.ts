/*
 * Opens a canvas with two profile nodes and canned server answers, walks through a search for
 * updates and a failing summary, and takes a screenshot. It compares no values: it fails if a
 * button or an awaited text does not turn up.
 */
import { test } from 'vitest';
import { openCanvas } from '../../../../../../desktop/testing/open-canvas.js';
test('look', async () => {
  // hasProfile is what brings out the button for suggesting updates that is pressed below.
  const ADA = { status: 'loaded', identity: { name: 'Ada' }, contextMetadata: { hasProfile: true } };
  const node = { id: 'node', type: 'contextProfile', position: { x: 0, y: 0 }, data: ADA };
  const two = { id: 'two', type: 'profileContext', position: { x: 460, y: 0 }, data: { status: 'loaded', profile: { core_profile: { name: 'Ada' } } } };
  // The first proposal has a real array as its current value and a list written as JSON text as
  // its proposed one, so both forms pass through the card.
  const proposals = [
    { id: 'a', section: 'domain_expertise', sectionLabel: 'Expertise', currentValue: ['boats', 'looms'], proposedValue: '["boats","looms","sails"]', rationale: 'You sail a lot.', confidence: 0.9 },
    { id: 'b', section: 'core_profile.primary_focus', sectionLabel: 'Primary focus', currentValue: '', proposedValue: 'Sewing sails', rationale: 'Most of your talks.', confidence: 0.7 },
  ];
  const page = await openCanvas({
    graphs: { trip: { nodes: [node, two], edges: [], viewport: { x: 60, y: 150, zoom: 1 } } } as never,
    answers: {
      '/api/profile/propose-updates': () => ({ proposals, memoriesAnalyzed: 1 }),
      '/api/profile/guided/finalize': () => ({ success: true, error: 'No model could write a new summary. Check the provider keys and models in Settings' }),
      '/api/profile': () => ({ kestrelbAY_profile: { core_profile: { name: 'Ada' } } }),
    },
  });
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.getByRole('button', { name: 'Suggest profile updates (AI-powered)' }).click();
  await page.getByText('Suggested Updates').waitFor();
  // The canned answer to this step has both success and an error text, and the test waits for the
  // failure message.
  await page.getByRole('button', { name: 'Generate AI summary' }).click();
  await page.getByText('Finalize failed').waitFor();
  await page.screenshot({ path: '/tmp/22-protocol/node.png' });
});
