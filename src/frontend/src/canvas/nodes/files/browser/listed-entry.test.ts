/*
 * Checks how listing lines are read, what a dragged file takes along, and how folder paths are
 * joined and shortened, all without a browser.
 */
import { expect, test } from 'vitest';
import { readBrowserDrag } from '../../../arrivals/drop/file-browser-drag.js';
import { joinPath, parentPath } from './folder-path.js';
import { describeDrag, readListedEntry } from './listed-entry.js';

/**
 * Holds commas of its own, so the pattern must take everything after the size as one piece.
 */
const TIME = 'Modified: 3/14/2026, 10:00:00 AM';

test.each([
  [`Photos (2026) (Directory, ${TIME})`, { name: 'Photos (2026)', isFolder: true }],
  [`plan (old).md (File, 12 bytes, ${TIME})`, { name: 'plan (old).md', isFolder: false, isImage: false }],
  [`Lake.JPG (File, 1 bytes, ${TIME})`, { name: 'Lake.JPG', isImage: true }],
  ['secret (Error accessing)', { name: 'secret', isFolder: false }],
])('the listing %j', (item, entry) => expect(readListedEntry(item)).toMatchObject(entry));

// Passes through JSON as a real drag does, so the writing and the reading side are held to the
// same fields.
test('the canvas gets the whole name and the size of a file that is dragged there', () => {
  const payload = describeDrag(`plan (old).md (File, 2048 bytes, ${TIME})`, 'trips/2026', 'p');
  expect(readBrowserDrag(JSON.stringify(payload))).toMatchObject({
    type: 'file',
    filePath: 'trips/2026/plan (old).md',
    fileSize: 2048,
    projectId: 'p',
  });
  expect(describeDrag('secret (Error accessing)', '.', 'p')).toBeNull();
});

// Each row gives the folder, the name, the joined path and the parent of the folder. The doubled
// slash must vanish, while the leading one of "/code" must stay.
test.each([
  ['.', 'trips', 'trips', null],
  ['trips', '2026', 'trips/2026', '.'],
  ['trips//2026', 'May', 'trips/2026/May', 'trips'],
  ['/code', 'src', '/code/src', null],
  ['PROJECT_WORKSPACE_ROOT/trip', 'notes', 'notes', null],
])('from %s one gets to %s and up again', (folder, name, inner, parent) => {
  expect(joinPath(folder, name)).toBe(inner);
  expect(parentPath(folder)).toBe(parent);
});
