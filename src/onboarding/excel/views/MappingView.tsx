import { Notice, type Option, SelectField } from '../../../ui'
import type { ExcelColumn } from '../file/columnMapping'
import { useExcelImporter } from '../useExcelImporter'
import { PhaseTitle } from './PhaseTitle'

const NONE: Option<number | null> = { value: null, label: '-- No mapear --' }

const toOption = ({ index, header, sampleValues }: ExcelColumn): Option<number | null> => ({
  value: index,
  label: `${header} (ej: ${sampleValues[0] || 'vacío'})`,
})

export function MappingView({ text }: { text: string }) {
  const { systemFields, excelColumns, columnMapping, setColumnMapping, errorMessage } = useExcelImporter()
  const options = [NONE, ...excelColumns.map(toOption)]
  return (
    <>
      <PhaseTitle title="Mapeo de columnas" text={text} />
      {errorMessage && <Notice color="danger">{errorMessage}</Notice>}
      {systemFields.map(({ key, label, required }) => (
        <SelectField
          key={key}
          label={label}
          required={required}
          options={options}
          value={columnMapping[key] ?? null}
          onChange={(index) => setColumnMapping({ ...columnMapping, [key]: index })}
        />
      ))}
    </>
  )
}
