import { CompanyTextField } from './CompanyTextField'
import { StepTitle } from './StepTitle'
import type { BienvenidaLogic } from './useBienvenidaLogic'

export function DireccionStep({ logic }: { logic: BienvenidaLogic }) {
  return (
    <>
      <StepTitle
        title="Dirección del negocio"
        text="Esta información aparecerá en tus documentos y facturas."
      />
      <CompanyTextField
        logic={logic}
        field="direccion"
        label="Dirección (calle y número)"
        placeholder="Ej: Av. Hidalgo 120, Col. Centro"
      />
      <CompanyTextField logic={logic} field="ciudad" label="Ciudad" placeholder="Ej: Querétaro" />
      <CompanyTextField logic={logic} field="estado" label="Estado" placeholder="Ej: QRO" />
      <CompanyTextField
        logic={logic}
        field="codigoPostal"
        label="Código Postal"
        placeholder="Ej: 76000"
        keyboardType="number-pad"
      />
      <CompanyTextField logic={logic} field="pais" label="País" placeholder="Ej: México" />
    </>
  )
}
