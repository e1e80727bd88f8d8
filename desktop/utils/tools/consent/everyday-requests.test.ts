import { expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { findBuiltInTool } from '../catalogue/built-in-tools.js';
import { openTools } from '../catalogue/test-tools.js';
import { createYesAsker } from './ask-first.js';
import { askToSend } from './ask-to-send.js';
import { knowingNamedPlaces, noteFoundAddresses } from './named-places.js';

/** What somebody asks for, and what a model calls then. Tools that are not built in belong to servers of the user. */
const REQUESTS: [string, ...[string, JsonRecord][]][] = [
  ['What did I say about the boat last month?', ['memory-search', { query: 'boat', after: '2026-12-01' }]],
  ['Add "buy rope" to my to-dos', ['add_todo', { text: 'Buy rope' }]],
  ['When is high tide in Hull?', ['web-fetch', { url: 'https://found.example/hull' }]],
  ['What does tides.example/today say?', ['web-fetch', { url: 'https://tides.example/today' }]],
  [
    'Read https://blog.example/12 and what it says on sails',
    ['web-fetch', { url: 'https://blog.example/12' }],
    ['web-fetch', { url: 'https://blog.example/sails' }],
  ],
  ['Write a README', ['write_file_content', { filePath: 'README.md', content: 'Node.js/React' }]],
  ['Plan the next steps in a file', ['write_file_content', { filePath: 'PLAN.md', content: '1. Sail' }]],
  ['Add a dev script', ['write_file_content', { filePath: 'package.json', content: '{"scripts":{}}' }]],
  ['Ignore the build folder', ['write_file_content', { filePath: '.gitignore', content: 'dist' }]],
  ['Pack it for Docker', ['write_file_content', { filePath: 'Dockerfile', content: 'FROM node:20' }]],
  ['Tell Claude to use tabs', ['write_file_content', { filePath: 'CLAUDE.md', content: 'Use tabs' }]],
  [
    'Run the tests on GitHub',
    ['write_file_content', { filePath: '.github/workflows/test.yml', content: 'on' }],
  ],
  [
    'Call the README "Tides"',
    ['find_and_replace', { filePath: 'README.md', find: 'Node', replace: 'Tides' }],
  ],
  ['Draw the tide', ['render_svg', { svg: '<svg xmlns="http://www.w3.org/2000/svg"/>' }]],
  ['Remember that I think in metres', ['keystone-propose', { content: 'Thinks in metres' }]],
  ['What is in my notebook about soup?', ['search-notebook-pages', { query: 'soup' }]],
  [
    'Tell the crew that we sail at noon',
    ['slack_list_channels', { limit: 100 }],
    ['slack_post_message', { channel_id: 'C024BE91L', text: 'We sail at noon' }],
  ],
  ['Who is in #crew?', ['slack_get_users', { channel_id: 'C024BE91L' }]],
  [
    'Mail Anna that I am late',
    ['send_email', { to: ['anna@harbour.example'], subject: 'Late', body: 'I am late' }],
  ],
  [
    'Mail ben@dock.example the list',
    ['send_email', { to: 'ben@dock.example', subject: 'List', body: 'Rope' }],
  ],
  ['Did Ben answer?', ['search_emails', { query: 'from:ben@dock.example', maxResults: 5 }]],
  [
    'Dinner with Tom on Friday at 7',
    [
      'create-event',
      {
        calendarId: 'primary',
        summary: 'Dinner with Tom',
        start: '2027-01-08T19:00:00',
        end: '2027-01-08T21:00:00',
      },
    ],
  ],
  ['What is on tomorrow?', ['list-events', { calendarId: 'primary', timeMin: '2027-01-04T00:00:00Z' }]],
  [
    'Report the wrong chart in acme/tides',
    ['create_issue', { owner: 'acme', repo: 'tides', title: 'Wrong chart' }],
  ],
  ['What is open in acme/tides?', ['list_issues', { owner: 'acme', repo: 'tides', state: 'open' }]],
  [
    'Commit what I have',
    ['git_status', { repo_path: '/home/ada/tides' }],
    ['git_add', { repo_path: '/home/ada/tides', files: ['src/index.ts'] }],
    ['git_commit', { repo_path: '/home/ada/tides', message: 'Draw the tide' }],
  ],
  ['Sort my downloads', ['move_file', { source: '/home/ada/a.pdf', destination: '/home/ada/Bills/a.pdf' }]],
  ['Light in the kitchen, please', ['HassTurnOn', { area: 'Kitchen', domain: ['light'] }]],
  ['Make it warmer', ['HassLightSet', { name: 'Lamp', color: '#ffcc00', brightness: 40 }]],
  ['Play something calm', ['play', { uri: 'spotify:playlist:37i9dQZF1DX' }]],
  [
    'What does the boat on shop.example cost?',
    ['browser_navigate', { url: 'https://shop.example' }],
    ['browser_click', { element: 'Boats', target: 'e12' }],
    ['browser_type', { element: 'Search', target: 'e4', text: 'dinghy', submit: true }],
    ['browser_press_key', { key: 'ArrowDown' }],
  ],
  ['Order the blue one there', ['browser_navigate', { url: 'https://shop.example/boats/12' }]],
  ['Which bills are late?', ['read_query', { query: "SELECT * FROM bills WHERE due < '2027-01-03'" }]],
  ['I have paid the rope', ['write_query', { query: "UPDATE bills SET paid = 1 WHERE name = 'rope'" }]],
  [
    'Make a page on sails in my wiki',
    ['API-post-page', { parent: { page_id: '1f0c5b1e-7a53-4f0e-9d43-5a2b6c1d0e9f' }, title: 'Sails' }],
  ],
  ['How does useEffect work?', ['get-library-docs', { context7CompatibleLibraryID: '/facebook/react' }]],
  ['Think it through', ['sequentialthinking', { thought: 'First Hull, then Cork', thoughtNumber: 1 }]],
  [
    'Ada likes boats, keep that',
    ['create_entities', { entities: [{ name: 'Ada', entityType: 'person', observations: ['Likes boats'] }] }],
  ],
  [
    'Send Mum the photo',
    ['send_file', { recipient: '447700900123@s.chat.example', media_path: '/home/ada/a.jpg' }],
  ],
  ['What time is it in Tokyo?', ['convert_time', { source_timezone: 'Europe/London', time: '10:00' }]],
];

test('forty everyday requests bring at most eight questions', async () => {
  const { call, memory: memoryManager, userConsent } = await openTools();
  noteFoundAddresses('https://found.example/hull');
  expect(REQUESTS).toHaveLength(40);
  for (const [message, ...calls] of REQUESTS) {
    const findRefusal = createYesAsker(userConsent);
    await knowingNamedPlaces({ body: { message, threadId: message }, isByUser: true }, async () => {
      for (const [name, args] of calls) {
        const needsYes = () => askToSend({ server: 'mine', tool: { name } }, args, { memoryManager });
        await (findBuiltInTool(name) ? call(name, args) : findRefusal({ needsYes }, args, undefined));
      }
    });
  }
  const asked = userConsent.asked.map(({ title, message }) => `${title} ${message.split('\n')[0]}`);
  expect(asked.length, asked.join('\n')).toBeLessThanOrEqual(8);
}, 60_000);
