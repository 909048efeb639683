import more from '@mdi/svg/svg/chevron-up.svg';
import line from '@mdi/svg/svg/vector-line.svg';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { isOpenShape, outlineOf } from '#platform/engine/kinds';
import { ShapeBorderStyle, ShapeEndCapType, ShapeType } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { Choices, ColorChoices, PopupButton, SizeChoices } from '../controls/index.ts';
import { inks, lineSizes } from './inks.ts';

/** Shapes that are drawn by dragging. The others come from recognised drawings and imported files. */
const shapes = Object.entries(ShapeType).filter(([name, type]) => name !== 'Default' && type < ShapeType.Freeform);

const common: readonly ShapeType[] = [
  ShapeType.Line,
  ShapeType.Arrow,
  ShapeType.Rect,
  ShapeType.Ellipse,
  ShapeType.IsoscelesTriangle,
  ShapeType.FivePointStar,
];

export function ShapeOptions() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ toolConfig }) => toolConfig);
  const isOwn = !common.includes(state.shapeType);
  const label = formatMessage({ id: 'tool.shape' });
  const choicesOf = (types: readonly ShapeType[]) =>
    types.map((value) => ({
      value,
      label: formatMessage({ id: nameOf(value) }),
      picture: <ShapePicture type={value} />,
    }));
  return (
    <>
      <div className="OptionGroup">
        <Choices
          label={label}
          value={state.shapeType}
          choices={choicesOf(isOwn ? [...common, state.shapeType] : common)}
          onChoose={(type) => board.setTools((tools) => tools.setShapeType(type))}
        />
        <PopupButton
          label={formatMessage({ id: 'shape.all' })}
          icon={more}
          className="small"
          popup={(close) => (
            <Choices
              className="grid shapes"
              label={label}
              value={state.shapeType}
              choices={choicesOf(shapes.map(([, type]) => type))}
              onChoose={(type) => {
                board.setTools((tools) => tools.setShapeType(type));
                close();
              }}
            />
          )}
        />
      </div>
      <PopupButton
        label={formatMessage({ id: 'shape.line' })}
        icon={line}
        align="end"
        popupClassName="LineMenu"
        popup={() => <LineMenu hasFill={!isOpenShape(state.shapeType)} />}
      />
      <ColorChoices
        label={formatMessage({ id: 'shape.border' })}
        colors={inks}
        value={state.shapeBorderColorHex}
        onChoose={(color) => board.setTools((tools) => tools.setShapeBorderColorHex(color))}
      />
    </>
  );
}

const lineAcross = 'M4 12H40';

const styles = [
  [ShapeBorderStyle.Solid, 'line.solid', ''],
  [ShapeBorderStyle.Dashed, 'line.dashed', '10 6'],
  [ShapeBorderStyle.Dot, 'line.dots', '0 7'],
  [ShapeBorderStyle.DashDot, 'line.dashDot', '10 6 2 6'],
  [ShapeBorderStyle.DashDotDot, 'line.dashDotDot', '10 5 2 5 2 5'],
  [ShapeBorderStyle.None, 'line.none', '', 'M15 5L29 19M29 5L15 19'],
] as const;

const caps = [
  [ShapeEndCapType.None, 'cap.none', 'M4 12H40'],
  [ShapeEndCapType.Radius, 'cap.round', 'M4 12H36M36 8a4 4 0 1 0 .01 0Z'],
  [ShapeEndCapType.Arrow, 'cap.arrow', 'M4 12H38M28 5L40 12L28 19'],
] as const;

/** Settings for a shape's outline, the ends of a line, and the fill. */
function LineMenu({ hasFill }: { hasFill: boolean }) {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ toolConfig }) => toolConfig);
  return (
    <>
      <SizeChoices
        sizes={lineSizes}
        value={state.shapeBorderWidth}
        onChoose={(width) => board.setTools((tools) => tools.setShapeBorderWidth(width))}
      />
      <Choices
        label={formatMessage({ id: 'shape.line' })}
        value={state.shapeBorderStyle}
        choices={styles.map(([value, id, dashes, path = lineAcross]) => ({
          value,
          label: formatMessage({ id }),
          picture: <LinePicture path={path} dashes={dashes} />,
        }))}
        onChoose={(style) => board.setTools((tools) => tools.setShapeBorderStyle(style))}
      />
      {hasFill ? (
        <>
          <h3>{formatMessage({ id: 'action.setFillColor' })}</h3>
          <ColorChoices
            label={formatMessage({ id: 'action.setFillColor' })}
            colors={inks}
            value={state.shapeFillColorHex}
            none={formatMessage({ id: 'color.none' })}
            onChoose={(color) => board.setTools((tools) => tools.setShapeFillColorHex(color))}
          />
        </>
      ) : (
        [
          { id: 'line.start', value: state.shapeEndCapAType, set: 'setShapeEndCapAType', isStart: true } as const,
          { id: 'line.end', value: state.shapeEndCapBType, set: 'setShapeEndCapBType', isStart: false } as const,
        ].map(({ id, value, set, isStart }) => (
          <Choices
            key={id}
            label={formatMessage({ id })}
            value={value}
            choices={caps.map(([cap, name, path]) => ({
              value: cap,
              label: formatMessage({ id: name }),
              picture: <LinePicture path={path} isMirrored={isStart} />,
            }))}
            onChoose={(cap) => board.setTools((tools) => tools[set](cap))}
          />
        ))
      )}
    </>
  );
}

function ShapePicture({ type }: { type: ShapeType }) {
  const { path, details = '' } = outlineOf(type, 26, type === ShapeType.BorderLine ? 4 : 20);
  return (
    <svg className="ShapePicture" viewBox="-4 -5 34 30" aria-hidden>
      <path d={path + details} />
    </svg>
  );
}

function LinePicture({ path, dashes, isMirrored }: { path: string; dashes?: string; isMirrored?: boolean }) {
  return (
    <svg className="LinePicture" viewBox="0 0 44 24" aria-hidden>
      <path d={path} strokeDasharray={dashes} transform={isMirrored ? 'matrix(-1 0 0 1 44 0)' : undefined} />
    </svg>
  );
}

function nameOf(type: ShapeType): WhiteboardMessageId {
  const [name] = shapes.find(([, value]) => value === type) ?? ['Rect'];
  return `shape.${name}` as WhiteboardMessageId;
}
