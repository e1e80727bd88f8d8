/*
 * Checks the one-line summary and the full view of tool results side by side, and which calls
 * count as having written a file. Views are rendered to static markup and compared as plain text,
 * so no browser is needed.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { renderToolResult } from './result/render-tool-result.js';
import { summarizeToolResult } from './result/summarize-tool-result.js';
import { findWrittenFile } from './write-tools.js';

/**
 * Tags become spaces, so that neighbouring texts do not run together. Entities stay escaped, which
 * is why quotes are expected as &quot; in the shown text.
 */
const textOf = (result: unknown) =>
  renderToStaticMarkup(renderToolResult(result))
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
const hits = (count: number) => Array.from({ length: count }, (_, index) => ({ title: `Hit ${index + 1}` }));

// Each row has a result, its summary and its shown text. The two may differ: three plain dots stay
// in the summary but show as the running view, and a success of 1 is summed up as "Success" yet
// shown field by field.
test.each<[unknown, string, string]>([
  [undefined, 'Running…', 'Running…'],
  ['Running...', 'Running...', 'Running…'],
  ['Not {json', 'Not {json', 'Not {json'],
  ['null', 'null', 'null'],
  [{ error: 'No key', success: true, details: 'Add one' }, 'Error: No key', 'No key Add one'],
  [{ error: { code: 7 } }, 'Error: { "code": 7 }', '{ &quot;code&quot;: 7 }'],
  [{ resultText: 'One\nTwo', results: [1] }, 'One', 'One Two 1 result'],
  [
    { success: true, keystone: { content: 'Tea' } },
    'Success: Tea',
    'Success keystone: { &quot;content&quot;: &quot;Tea&quot; }',
  ],
  [{ success: 1, a: [2, 3] }, 'Success', 'success: 1 a: Array(2)'],
  [JSON.stringify({ results: hits(1) }), '1 result', '1. Hit 1'],
  [{ keystones: [null, 'Two'] }, '2 keystones', '1. null 2. Two'],
  [{ note: 'Only this' }, '{1 fields}', 'Only this'],
  [{ count: 3 }, '{1 fields}', 'count: 3'],
])('%j', (result, summary, text) => {
  // Objects turn into JSON over several lines, so whitespace is folded before comparing.
  expect(summarizeToolResult(result).replace(/\s+/g, ' ')).toBe(summary);
  expect(textOf(result)).toBe(text);
});

test('a long list shows its first 20 entries and how many there are beyond', () => {
  expect(textOf(hits(21))).toMatch(/ 20\. Hit 20 \+1 more\.\.\.$/);
});

test('an image comes fresh from the workspace, with what is known of it', () => {
  const image = { filePath: 'images/a b.PNG', projectId: 'trip', dimensions: { width: 64, height: 32 } };
  // The error is there to show that a picture takes precedence over it.
  const markup = renderToStaticMarkup(renderToolResult({ ...image, error: 'ignored' }));
  // The query encoding turns the slash into %2F and the space into a plus, and the markup escapes
  // each ampersand. The last number is the current time, so any digits will do.
  expect(markup).toMatch(/src="\/api\/fs\/raw\?filePath=images%2Fa\+b\.PNG&amp;projectId=trip&amp;v=\d+"/);
  expect(textOf(image)).toBe('Image Generated 64x32');
  // A file size alone brings up no caption; it takes dimensions or a model.
  expect(textOf({ ...image, dimensions: undefined, fileSize: 2048 })).toBe('Image Generated');
});

test.each([
  ['its own arguments', {}, true],
  ['arguments as text', { toolArgs: '{"filePath":"a.md","content":"Hi"}' }, true],
  ['a call with the other name of the path', { toolArgs: { path: 'a.md', content: 'Hi' } }, true],
  ['a failed call', { status: 'error' }, false],
  ['another tool', { toolName: 'fs-read' }, false],
  ['an empty file', { toolArgs: { filePath: 'a.md', content: '' } }, false],
])('the written file of %s', (_case, fields, isFound) => {
  const call = { toolName: 'fs-write', toolArgs: { filePath: 'a.md', content: 'Hi' }, status: 'success' };
  // The fields of the row replace those of a call that would be found. All three found rows come
  // to the same path and content, so the original arguments serve as the expected value for each,
  // even where the path was given as "path".
  expect(findWrittenFile({ ...call, ...fields })).toEqual(isFound ? call.toolArgs : null);
});
