/*
 * Checks which finished calls count as having something to look at, judged by tool name and result
 * together.
 */
import { expect, test } from 'vitest';
import { hasVisibleArtifact } from './visible-artifact.js';

// Endings match in either case, and JSON that breaks off yields nothing. The last row has a result
// that would pass for a written page, but its tool only reads.
test.each<[string, unknown, boolean]>([
  ['generate_image', { filePath: 'images/Map.PNG' }, true],
  ['generate_image', '{"filePath":"images/map.svg"}', true],
  ['generate_image', '{"filePath":', false],
  ['generate_image', { error: 'Refused' }, false],
  ['write_file_content', { success: true, filePath: 'trip.HTML' }, true],
  ['write_file_content', { success: true, filePath: 'trip.md' }, false],
  ['write_file_content', { error: 'Disk full', filePath: 'trip.html' }, false],
  ['read_file_content', { success: true, filePath: 'trip.html' }, false],
])('%s with the result %j has something to look at: %s', (name, result, isVisible) => {
  expect(hasVisibleArtifact({ name, result })).toBe(isVisible);
});
