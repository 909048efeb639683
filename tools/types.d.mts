export function withoutEchoes(output: string, root: string): string;
export function findForgottenFolders(root: string): string[];
