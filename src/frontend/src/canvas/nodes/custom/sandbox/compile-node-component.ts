let compiler: Promise<typeof import('sucrase')> | undefined;

/** Loaded by the first node that needs it. */
function loadComponentCompiler(): Promise<typeof import('sucrase')> {
  compiler ??= import('sucrase');
  return compiler;
}

/** Turns the source of a node's visual into a script whose imports are calls of `require`. */
export async function compileNodeComponent(source: string): Promise<string> {
  const { transform } = await loadComponentCompiler();
  const { code } = transform(source, {
    transforms: ['typescript', 'jsx', 'imports'],
    jsxRuntime: 'classic',
    production: true,
    filePath: 'NodeComponent.tsx',
  });
  if (!code) throw new Error('Component transform produced no output');
  return code;
}
