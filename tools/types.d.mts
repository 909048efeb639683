export function withoutEchoes(output: string, root: string): string;
