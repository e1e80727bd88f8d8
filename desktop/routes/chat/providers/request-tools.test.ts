import { expect, test } from 'vitest';
import { fileChangingTools } from '../../../utils/tools/catalogue/files/file-changing-tools.js';
import { WRITE_TOOLS } from './request-tools.js';

test('a model that may not write finds no other name to write by', () => {
  const names = fileChangingTools.flatMap(({ name, aliases = [] }) => [name, ...aliases]);
  expect(names.filter((name) => !WRITE_TOOLS.has(name))).toEqual([]);
});
