/*
 * Runs `takeOutName` over a table of name, text and expected result, with `#` as the replacement,
 * covering apostrophes, hyphens, accents, address spellings, scripts without spaces, and words
 * that must stay whole.
 */
import { expect, test } from 'vitest';
import { takeOutName } from './take-out-name.js';

test.each([
  ['Anna', 'Annas Haus, ANNA und Annalena', '# Haus, # und Annalena'],
  ["O'Brien", 'Ask O’Brien', 'Ask #'],
  ['Jean-Luc Moreau', 'Jean‑Luc\nMoreau’s boat, Jean Luc Moreau', '#’s boat, #'],
  ['José Núñez', 'jose.nunez@example.org, @JoseNunez, Jose Núñez', '#@example.org, @#, #'],
  ['東京', '東京に住む', '#に住む'],
  ['김민준 Kim', '김민준 Kim and André', '# and André'],
  ['Анна', 'Дом Анны и аннотация', 'Дом # и аннотация'],
  ['Tim', 'Tim has no time', '# has no time'],
  ['Bo', 'Bo’s boat, bo', '#’s boat, bo'],
])('%s leaves "%s"', (name, text, expected) => {
  expect(takeOutName(text, name, '#')).toBe(expected);
});
