/*
 * Runs the profile routes over HTTP against a writing server that the first two tests share. The
 * press profile test is one long sequence in which each request builds on the records left by
 * those before it, so its steps cannot be reordered. The tone profile test writes its own stored
 * file first, and the last test starts a separate server whose context has no profile.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '../../../server/test-server.js';
import { createTestErrands } from '../../../utils/jobs/errands/test-errands.js';
import { createContentWritingRoutes } from '../index.js';
import { startWriting } from '../writing-test-server.js';

const writing = await startWriting();
const { get, post, patch } = writing;

test('a press profile keeps what a change does not name', async () => {
  const { profile } = (
    await post('/content/press-profiles', {
      label: ' Zeta ',
      organization: { name: 'Zeta', foundingYear: 1999, other: 'x' },
      mediaContact: { name: 'Jo', phone: '1' },
    })
  ).body;
  // The year was sent as a number and comes back as text, and the industry, which was not sent, is
  // filled in as "".
  expect(profile).toMatchObject({ label: 'Zeta', organization: { foundingYear: '1999', industry: '' } });
  await post('/content/press-profiles', { label: 'Alpha' });
  // The blank label must be ignored, whereas the empty phone must clear the stored "1". The name
  // is not mentioned and stays "Jo".
  const changed = await patch(`/content/press-profiles/${profile.id}`, {
    label: ' ',
    mediaContact: { phone: '' },
  });
  expect(changed.body.profile).toMatchObject({ label: 'Zeta', mediaContact: { name: 'Jo', phone: '' } });
  // An object where a text belongs is refused as a bad request.
  const odd = await patch(`/content/press-profiles/${profile.id}`, {
    mediaContact: { name: { first: 'Jo' } },
  });
  expect(odd).toMatchObject({ status: 400 });
  const { profiles } = (await get('/content/press-profiles')).body;
  // "Zeta" was created first, so this order can only come from sorting by label.
  expect(profiles.map(({ label }: { label: string }) => label)).toEqual(['Alpha', 'Zeta']);
  expect((await writing.delete(`/content/press-profiles/${profile.id}`)).body).toEqual({ success: true });
  expect((await patch(`/content/press-profiles/${profile.id}`, {})).status).toBe(404);
  expect((await post('/content/press-profiles', { label: '   ' })).status).toBe(400);
});

test('tone profiles are listed by type and deleted', async () => {
  // The null stands for a damaged entry in the file. Neither the listing nor the deletion may
  // stumble over it.
  const profiles = [
    { id: 'tp_blog', writingType: 'blog' },
    null,
    { id: 'tp_press', writingType: 'press_release' },
  ];
  await writing.writeWritingFile('tone-profiles.json', { profiles });
  const list = async (query = '') =>
    (await get(`/content/tone-profiles${query}`)).body.profiles.map(({ id }: { id: string }) => id);
  // An empty query value means no filter, not a search for profiles without a type.
  expect(await list('?writingType=')).toEqual(['tp_blog', 'tp_press']);
  expect(await list('?writingType=blog')).toEqual(['tp_blog']);
  expect((await writing.delete('/content/tone-profiles/tp_blog')).status).toBe(200);
  expect(await list()).toEqual(['tp_press']);
  expect((await writing.delete('/content/tone-profiles/tp_blog')).status).toBe(404);
  // One character after the prefix is below the four that the id pattern demands, hence 400 and
  // not 404.
  expect((await writing.delete('/content/tone-profiles/tp_a')).status).toBe(400);
});

test('without a profile nothing is read or written', async () => {
  // The directory getter throws, so any step that asks for the profile directory fails at once.
  const getProfileDir = () => {
    throw new Error('No profile');
  };
  const { post } = await startTestServer(
    createContentWritingRoutes({ getProfileDir, debugLog() {}, errands: createTestErrands() } as never),
  );
  expect(await post('/content/pieces')).toEqual({ status: 503, body: { error: 'No active profile' } });
});
