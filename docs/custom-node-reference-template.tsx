import { Handle, type NodeProps, NodeResizer, Position } from '@xyflow/react';
import '@xyflow/react/dist/style.css';

/** What the canvas knows of the tool call that this node shows. Define it here: nothing of the application can be imported. */
interface ToolCallNodeData {
  label: string;
  toolName: string;
  toolArgs: unknown;
  /** The tool's own answer. */
  toolResult: unknown;
  status?: 'pending' | 'success' | 'error';
  errorDetails?: string;
}

interface Forecast {
  place: string;
  days: { day: string; celsius: number; sky: string }[];
}

export default function WeatherNode({ data, selected }: NodeProps & { data: ToolCallNodeData }) {
  return (
    <div
      style={{
        boxSizing: 'border-box',
        minHeight: '100%',
        padding: 12,
        border: `1px solid ${selected ? '#fbbf24' : '#2b3750'}`,
        borderRadius: 8,
        background: '#172033',
        color: '#e7ecf5',
        fontSize: 14,
      }}
    >
      <NodeResizer isVisible={selected} minWidth={200} minHeight={100} />
      <Handle type="target" position={Position.Top} />
      <strong>{data.label || 'Custom Node'}</strong>
      <Content data={data} />
      <Handle type="source" position={Position.Bottom} />
    </div>
  );
}

/** A node is shown before its tool has run, while it runs and when it has failed, too. */
function Content({ data }: { data: ToolCallNodeData }) {
  if (data.status === 'pending') return <p>Loading...</p>;
  if (data.status === 'error') return <p>Error: {data.errorDetails || 'Unknown error'}</p>;
  const forecast = readForecast(data.toolResult);
  if (!forecast) return <PlainResult result={data.toolResult} />;
  return (
    <>
      <p>{forecast.place}</p>
      <ul style={{ display: 'flex', gap: 8, padding: 0, listStyle: 'none' }}>
        {forecast.days.map(({ day, celsius, sky }) => (
          <li key={day} style={{ flex: 1, padding: 8, borderRadius: 6, background: '#1f2a40' }}>
            {day}
            <div style={{ fontSize: 20 }}>{celsius}°</div>
            {sky}
          </li>
        ))}
      </ul>
    </>
  );
}

/** Tools of MCP servers often answer with JSON as text. Whatever else comes is shown as it is. */
function readForecast(result: unknown): Forecast | null {
  try {
    const forecast = typeof result === 'string' ? JSON.parse(result) : result;
    return Array.isArray(forecast?.days) ? forecast : null;
  } catch {
    return null;
  }
}

function PlainResult({ result }: { result: unknown }) {
  const text = typeof result === 'string' ? result : JSON.stringify(result, null, 2);
  return <pre style={{ whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}>{text}</pre>;
}
