/*
 * Runs portableName with a rule that keeps plain letters, digits and hyphens, so other scripts
 * reach it as empty names.
 */
import { expect, test } from 'vitest';
import { portableName } from './portable-name.js';

const slug = (title: string) =>
  title
    .toLowerCase()
    .replace(/\s+/g, '-')
    .replace(/[^a-z0-9-]/g, '');

test.each([
  ['Trip to Lyon', /^trip-to-lyon$/],
  ['Café menu', /^cafe-menu-[a-z0-9]{7}$/],
  ['天气', /^untitled-[a-z0-9]{7}$/],
  ['!!!', /^untitled-[a-z0-9]{7}$/],
  ['Aux', /^aux-[a-z0-9]{7}$/],
  ['x'.repeat(500), /^x{32}-[a-z0-9]{7}$/],
])('%j gets a name that every system takes', (title, name) => {
  // A limit of 40 leaves 32 letters, as the hyphen and the hash take 8.
  expect(portableName(title, slug, 40)).toMatch(name);
});

test('titles that differ share no name, and one title has one name however its accents are stored', () => {
  const titles = [
    '天气',
    '地图',
    'Поездка',
    'Дневник',
    'Дневник 2',
    'Grösse',
    'Größe',
    'Grosse',
    '🎉',
    '🎈',
    '!!!',
  ];
  // "Grösse" and "Grosse" both become "grosse"; the hash, taken with accents, parts them.
  expect(new Set(titles.map((title) => portableName(title, slug))).size).toBe(titles.length);
  expect(portableName('cafe\u0301', slug)).toBe(portableName('café', slug));
});
