import { type ComponentProps, useState } from 'react';
import { TavloUpload } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Upload';

export default function UploadStates() {
  return (
    <>
      <Row caption="try it with a .csv file">
        <Sized>
          <Importer />
        </Sized>
      </Row>
      <Row caption="processing, success, error">
        <Sized>
          <TavloUpload uploading />
        </Sized>
        <Sized>
          <TavloUpload uploadSuccess customFileName="class-4b.csv" />
        </Sized>
        <Sized>
          <TavloUpload errorMessage={{ title: "Couldn't read the file", content: 'It must be a .csv file.' }} />
        </Sized>
      </Row>
      <Row caption="disabled, own views">
        <Sized>
          <TavloUpload uploadSuccess customFileName="class-4b.csv" disabled />
        </Sized>
        <Sized>
          <TavloUpload uploadDescription="Drop the class list here" />
        </Sized>
      </Row>
    </>
  );
}

/** Simulates an app that imports a list: it loads for a moment, then succeeds or fails. */
function Importer() {
  const [state, setState] = useState<ComponentProps<typeof TavloUpload>>({});
  const fail = (title: string) => setState({ errorMessage: { title, content: 'Choose one .csv file.' } });
  return (
    <div id="upload-live" style={{ height: '100%' }}>
      <TavloUpload
        {...state}
        accept=".csv,text/csv"
        allowMultipleFiles={false}
        onTypeError={(file) => fail(`${file.name} is no list`)}
        onMultipleFilesError={() => fail('Too many files')}
        onChange={(file) => {
          setState(file ? { uploading: true } : {});
          if (file) setTimeout(() => setState({ uploadSuccess: true }), 300);
        }}
      />
    </div>
  );
}

function Sized({ children }: { children: React.ReactNode }) {
  return <div style={{ width: 300, height: 200 }}>{children}</div>;
}
