import { build, type Rolldown } from 'vite';

/** Bundles a script and its imports into one file for a browser. */
export async function bundleScript(input: string): Promise<string> {
  const { output } = (await build({
    configFile: false,
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: { write: false, target: 'es2023', rollupOptions: { input, output: { codeSplitting: false } } },
  })) as Rolldown.RolldownOutput;
  return output[0].code;
}
