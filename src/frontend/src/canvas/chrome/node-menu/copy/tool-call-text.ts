import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { block, heading, joinPieces, line } from './text-pieces.js';

/** One call of a group, numbered from 1. */
export function describeCall(call: JsonRecord, number: number): string {
  const name = textOf(call.toolName) || 'Unknown Tool';
  return joinPieces([heading(`Tool Call ${number}: ${name}`), ...describeFields(call)]);
}

export function describeCalls(calls: JsonRecord[]): string {
  if (calls.length === 0) return '';
  const texts = calls.map((call, index) =>
    [
      `${index + 1}. ${textOf(call.toolName) || 'Unknown Tool'}`,
      ...describeFields(call).filter(Boolean).map(indent),
      '-'.repeat(20),
    ].join('\n'),
  );
  return joinPieces([`Nested Tool Calls:\n${'-'.repeat(40)}`, ...texts]);
}

function describeFields({ toolArgs, toolResult, status, errorDetails }: JsonRecord): string[] {
  return [
    block('Arguments', toolArgs),
    block('Result', toolResult),
    line('Status', status),
    line('Error Details', errorDetails),
  ];
}

function indent(text: string): string {
  return text.replace(/^/gm, '   ');
}
