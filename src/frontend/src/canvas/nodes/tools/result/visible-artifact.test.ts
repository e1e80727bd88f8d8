import { expect, test } from 'vitest';
import { hasVisibleArtifact } from './visible-artifact.js';

const findPage = (_: string, result: unknown) => (String(result).endsWith('.html') ? result : null);

test.each<[string, unknown, boolean]>([
  ['generate_image', { filePath: 'images/Map.PNG' }, true],
  ['generate_image', '{"filePath":"images/map.svg"}', true],
  ['generate_image', '{"filePath":', false],
  ['generate_image', { error: 'Refused' }, false],
  ['write_file_content', 'trip.html', true],
  ['write_file_content', 'trip.md', false],
  ['read_file_content', 'trip.html', false],
])('%s with the result %j has something to look at: %s', (name, result, isVisible) => {
  expect(hasVisibleArtifact({ name, result }, findPage)).toBe(isVisible);
});
