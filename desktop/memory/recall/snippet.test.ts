import { expect, test } from 'vitest';
import { cutSnippet } from './snippet.js';

test('of a long memory in Chinese, which has no blanks, the model reads the passage that answers it', () => {
  const weather = '今天天气很好，我们去了公园。'.repeat(30);
  const snippet = cutSnippet(`${weather}医生说女儿对青霉素过敏。${weather}`, '女儿对青霉素过敏吗？');
  expect(snippet).toMatch(/^今天天气很好.*… ….*医生说女儿对青霉素过敏。.*…$/);
  expect(snippet.length).toBeLessThan(420);
});
