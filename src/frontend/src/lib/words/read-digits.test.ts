import { expect, test } from 'vitest';
import { readDigits } from './read-digits.js';

test.each(['2027', '２０２７年', '٢٠٢٧', '۲۰۲۷', '२०२७', ' 20-27 ', '𝟚𝟘𝟚𝟟'])('"%s" holds 2027', (typed) => {
  expect(readDigits(typed)).toBe('2027');
});
