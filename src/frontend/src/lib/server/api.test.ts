/*
 * Checks how a failed response becomes the message that the user reads.
 */
import { expect, test } from 'vitest';
import { readRefusal } from './api.js';

// Details are added only if they say something new: a trace that repeats the error, or a reason
// already in it, is dropped.
test.each([
  [{ error: 'Failed to save bio' }, 'Failed to save bio'],
  [{ error: 'Failed to save bio', details: 'The key is wrong' }, 'Failed to save bio: The key is wrong'],
  [{ error: 'No ZIP file', details: 'Error: No ZIP file\n    at read (zip.js:1:1)' }, 'No ZIP file'],
  [{ error: 'No image: Too long (Shorten it)', details: 'Too long.' }, 'No image: Too long (Shorten it)'],
  [{ reason: 'locked' }, 'The request failed (500)'],
])('of %j the user reads "%s"', async (answer, message) => {
  expect(await readRefusal(Response.json(answer, { status: 500 }))).toMatchObject({ message });
});
