import { test } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';

test('nodes are added, connected and left again by keyboard alone', async () => {
  const nodes = [
    { id: 'note', type: 'textContextBlock', position: { x: 0, y: 0 }, data: { content: 'Three **rooms**' } },
    { id: 'ask', type: 'claudeInput', position: { x: 500, y: 0 }, data: {} },
  ];
  const page = await openCanvas({ graphs: { trip: { nodes, edges: [] } } });
  const note = page.getByRole('group', { name: 'Three rooms' });
  const ask = page.getByRole('group', { name: 'New message to Claude' });
  const press = (...keys: string[]) => Promise.all(keys.map((key) => page.keyboard.press(key)));
  const isFocused = (group: typeof note) => group.and(page.locator(':focus')).waitFor();
  // The keyboard belongs to the message first.
  await ask.locator('textarea:focus').waitFor();

  await note.getByRole('button', { name: 'Connect with another node' }).press('Enter');
  await press('Tab');
  await isFocused(ask);
  await press('Enter');
  await note.getByRole('button', { name: 'Connect with another node' }).press('ArrowRight');
  await page.locator('[aria-label="Connection from Three rooms to New message to Claude"]:focus').waitFor();
  await press('ArrowLeft');
  await isFocused(note);

  await press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Duplicate' }).waitFor();
  await press('Escape');
  await isFocused(note);
  await press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Delete' }).press('Enter');
  await page.getByRole('button', { name: 'Delete', exact: true }).press('Enter');
  await isFocused(ask);

  await page.getByRole('button', { name: '+ Local' }).press('Enter');
  await page.locator('.react-flow__node-localChatInput textarea:focus').waitFor();
});
