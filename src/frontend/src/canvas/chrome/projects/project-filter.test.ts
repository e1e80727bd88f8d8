import { expect, test } from 'vitest';
import { filterProjects, parseProjectFilter } from './project-filter.js';

test.each([
  ['{"type":"all"}', ['a', 'b', 'c']],
  ['{"type":"recent"}', ['c', 'a', 'b']],
  ['{"type":"recently-created"}', ['a', 'b', 'c']],
  ['{"type":"favorites"}', ['b']],
  ['{"type":"category","categoryId":"work"}', ['a']],
  ['{"type":"category"}', ['c', 'a', 'b']],
  ['broken', ['c', 'a', 'b']],
  [null, ['c', 'a', 'b']],
])('the stored filter %s shows the projects %j', (stored, names) => {
  const projects = [
    { id: '1', name: 'b', createdAt: '2026-01-02', favorited: true },
    { id: '2', name: 'a', createdAt: '2026-01-03', categories: ['work'] },
    { id: '3', name: 'c', createdAt: '2026-01-01', lastOpenedAt: '2026-02-01' },
  ];
  expect(filterProjects(projects, parseProjectFilter(stored)).map(({ name }) => name)).toEqual(names);
});
