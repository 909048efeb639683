export function writeNotices(options: {
  project: string;
  folder: string;
  sources: readonly string[];
  complain?: (problem: string) => void;
}): void;
