import { useAuthStore } from '../../session/business/useAuthStore'
import { LogoField } from '../../session/files/LogoField'
import { askToSignOut } from '../../session/signin/signOut'
import { businessType } from '../../settings/empresa/businessTypes'
import { SecondAction, Section, SelectField, Text } from '../../ui'
import { CompanyTextField } from './CompanyTextField'
import { Invitations } from './Invitations'
import { StepTitle } from './StepTitle'
import type { BienvenidaLogic } from './useBienvenidaLogic'

const businessTypes = [
  { value: '', label: 'Selecciona...' },
  ...[
    'Abarrotes',
    'Electronica',
    'Farmacia',
    'Ferreteria',
    'Libreria',
    'Papeleria',
    'Restaurante',
    'Ropa',
    'Otro',
  ].map(businessType),
]

export function EmpresaStep({ logic }: { logic: BienvenidaLogic }) {
  return (
    <>
      {logic.isEditMode ? (
        <StepTitle title="Editar información de tu empresa" text="Actualiza la información de tu empresa." />
      ) : (
        <StepTitle
          title="¡Bienvenido a Quimbo!"
          text="Configuremos el perfil de tu negocio. Solo tomará un momento."
        />
      )}
      <SignedInAs />
      <Invitations />
      <Section>Información básica</Section>
      <CompanyTextField
        logic={logic}
        field="nombre"
        label="Nombre de la empresa"
        placeholder="Ej: Papelería El Lápiz"
        required
        autoCapitalize="words"
      />
      <SelectField
        label="Tipo de negocio"
        required
        placeholder="Selecciona..."
        options={businessTypes}
        value={logic.company.tipoNegocio || null}
        error={logic.problems.tipoNegocio}
        onChange={(type) => logic.setField('tipoNegocio', type)}
      />
      <CompanyTextField
        logic={logic}
        field="slogan"
        label="Slogan"
        placeholder="Ej: Tu tienda de confianza"
      />
      <Section>Contacto</Section>
      <CompanyTextField
        logic={logic}
        field="telefono"
        label="Teléfono"
        placeholder="Ej: +52 442 555 0134"
        keyboardType="phone-pad"
      />
      <CompanyTextField
        logic={logic}
        field="email"
        label="Email"
        placeholder="Ej: contacto@ellapiz.mx"
        keyboardType="email-address"
        autoCapitalize="none"
      />
      <CompanyTextField
        logic={logic}
        field="sitioWeb"
        label="Sitio Web"
        placeholder="Ej: www.ellapiz.mx"
        keyboardType="url"
        autoCapitalize="none"
      />
      <Section>Branding</Section>
      <LogoField
        optional
        label="Logo de la empresa"
        hint="Toca para subir"
        detail="PNG, JPG (1:1)"
        picture={logic.fotoUri}
        onChange={logic.setFotoUri}
      />
      <SecondAction label="Cerrar Sesión" icon="logout" color="danger" onPress={askToSignOut} />
    </>
  )
}

/** Whoever mistyped his address would wait for an invitation that can't come. */
function SignedInAs() {
  const email = useAuthStore(({ user }) => user?.email)
  if (!email) return null
  return (
    <Text color="textSecondary">
      Entraste con {email}. Quien quiera invitarte a su negocio necesita este correo.
    </Text>
  )
}
