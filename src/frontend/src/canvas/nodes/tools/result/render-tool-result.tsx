/*
 * Chooses the view for a tool's result. A result that is not there yet gives the running view;
 * anything else is parsed if it is JSON text, and then goes to the list, to renderRecord or to
 * plain text. The order of the tests matters throughout, since one result can fit several views.
 */
import { memo, type ReactNode } from 'react';
import { parseMaybeJson } from '#shared/values/parse-maybe-json.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { toText } from '../../../graph/to-text.js';
import { ToolResultError } from './tool-result-error.js';
import { ToolResultImage } from './tool-result-image.js';
import { ToolResultList } from './tool-result-list.js';
import { ToolResultPlainText } from './tool-result-plain-text.js';
import { ToolResultRunning } from './tool-result-running.js';
import { ToolResultSuccess } from './tool-result-success.js';
import { ToolResultText } from './tool-result-text.js';
import { ToolResultTree } from './tool-result-tree.js';
import { generatedImageOf } from './visible-artifact.js';

/**
 * Compared as whole values, so a longer text that merely begins with one of these is shown as
 * text.
 */
const RUNNING: unknown[] = [undefined, 'Running…', 'Running...'];

/** A tool's result in the form that suits it. No tool is known by name: only the shape of its result counts. */
export function renderToolResult(toolResult: unknown): ReactNode {
  if (RUNNING.includes(toolResult)) return <ToolResultRunning />;
  const result = parseMaybeJson(toolResult);
  if (Array.isArray(result)) return <ToolResultList items={result} />;
  return isRecord(result) ? renderRecord(result) : <ToolResultPlainText text={String(result)} />;
}

/** The same as a component, which leaves a long result alone while its node changes. */
export const ToolResult = memo(({ result }: { result: unknown }) => renderToolResult(result));

/**
 * The first test that fits wins. A picture comes before everything, even an error, and an error
 * comes before success, so { error: "No key", success: true } shows as failed. An empty or null
 * error does not count.
 */
function renderRecord(result: JsonRecord): ReactNode {
  const { error, details, success, resultText, results, keystones } = result;
  const image = generatedImageOf(result);
  if (image) return <ToolResultImage {...result} filePath={image.filePath} />;
  if (error) return <ToolResultError error={toText(error)} details={details ? toText(details) : undefined} />;
  // Strictly true: { success: 1, a: [2, 3] } falls through to the tree.
  if (success === true) return <ToolResultSuccess data={result} />;
  if (textOf(resultText)) {
    return (
      <ToolResultText text={textOf(resultText)} count={Array.isArray(results) ? results.length : undefined} />
    );
  }
  if (Array.isArray(results)) return <ToolResultList items={results} />;
  if (Array.isArray(keystones)) return <ToolResultList items={keystones} />;
  // A single text needs no field name, so { note: "Only this" } shows just the text, while {
  // count: 3 } goes to the tree.
  const [onlyValue, ...others] = Object.values(result);
  if (typeof onlyValue === 'string' && others.length === 0) return <ToolResultPlainText text={onlyValue} />;
  return <ToolResultTree data={result} />;
}
