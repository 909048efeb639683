import type { Records } from './records.ts';
/** The file in which a cloud keeps everything. Only the process that listens on the cloud's port writes it. */
export declare class CloudFile {
    #private;
    readonly folder: string;
    private constructor();
    /** Copies that start at the same time all get the one file that came first. */
    static open(folder: string): Promise<CloudFile>;
    get records(): Readonly<Records>;
    /** What changes here is in the file before the request's answer leaves. */
    change<Result>(edit: (records: Records) => Result): Result;
    save(): void;
    /** Another process may have written it since. */
    reload(): void;
    /** For when another program has taken the port. */
    choosePort(): void;
    /** Writes another file of the cloud beside this one and answers its path. */
    put(name: string, content: unknown): string;
}
