import path from 'node:path';
import { build } from 'rolldown';

/** Bundles a program for a page. It is the path of a file, or code that imports from the project's folder. */
export async function bundleForPage(program: string): Promise<string> {
  const isCode = program.includes('\n');
  const entry = path.resolve(isCode ? 'program.ts' : program);
  const code = {
    name: 'code',
    resolveId: (id: string) => (id === entry ? id : undefined),
    load: (id: string) => (id === entry ? program : undefined),
  };
  const { output } = await build({
    input: entry,
    write: false,
    plugins: isCode ? [code] : [],
    transform: {
      define: { 'process.env.NODE_ENV': '"production"', 'import.meta.env': '{}', 'import.meta.url': '""' },
    },
    output: { format: 'iife', codeSplitting: false },
  });
  return output[0].code;
}
