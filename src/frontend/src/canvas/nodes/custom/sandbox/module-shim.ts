const MODULES = ['react', '@xyflow/react', '@reactflow/node-resizer'];

/**
 * What a node's visual gets for its imports: React itself, and in place of the canvas parts that show nothing, since
 * edges meet the node around the frame.
 */
export function buildSandboxModuleShim(): string {
  return `
  const Nothing = () => null;
  const resizer = { NodeResizer: Nothing };
  const canvas = {
    ...resizer,
    Handle: Nothing,
    Position: { Left: 'left', Right: 'right', Top: 'top', Bottom: 'bottom' },
    useNodeId: () => props.id,
    useReactFlow: () => ({
      getNode: () => null,
      getNodes: () => [],
      getEdges: () => [],
      setNodes: () => {},
      setEdges: () => {},
    }),
  };
  const modules = new Map([
    ['react', React],
    ['react-dom', ReactDOM],
    ['react-dom/client', ReactDOM],
    ['@xyflow/react', canvas],
    ['@reactflow/node-resizer', resizer],
  ]);
  const require = (name) => {
    if (modules.has(name)) return modules.get(name);
    if (/\\.(css|scss|sass|less)$/i.test(name)) return {};
    throw new Error(
      '"' + name + '" is not available inside the node sandbox. Custom node components may use: ${MODULES.join(', ')}.',
    );
  };`;
}
