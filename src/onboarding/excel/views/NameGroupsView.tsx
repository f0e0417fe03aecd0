import { StyleSheet } from 'react-native'
import { counted } from '../../../lib/text'
import { Card, SelectField, Text } from '../../../ui'
import type { NameGroup } from '../nameGroups'
import { useExcelImporter } from '../useExcelImporter'
import { Paged } from './Paged'
import { PhaseTitle } from './PhaseTitle'

interface NameGroupsViewProps {
  title: string
  text: string
}

export function NameGroupsView(heading: NameGroupsViewProps) {
  const { categoryGroups, subcategoryGroups, setCategoryCanonicalName, setSubcategoryCanonicalName } =
    useExcelImporter()
  return (
    <>
      <PhaseTitle {...heading} />
      <Groups
        title="Categorías detectadas:"
        found="Variaciones encontradas"
        groups={categoryGroups}
        onRename={setCategoryCanonicalName}
      />
      <Groups
        title="Subcategorías detectadas:"
        found="Variaciones"
        groups={subcategoryGroups}
        onRename={setSubcategoryCanonicalName}
      />
    </>
  )
}

interface GroupsProps {
  title: string
  found: string
  groups: NameGroup[]
  onRename: (index: number, name: string) => void
}

function Groups({ title, found, groups, onRename }: GroupsProps) {
  if (groups.length === 0) return null
  return (
    <>
      <Text variant="titleMedium" role="heading">
        {title}
      </Text>
      <Paged items={groups}>
        {(shown, first) =>
          shown.map((group, index) => (
            <Card key={group.variations[0]} padded style={styles.group}>
              <Text variant="bodyMedium">{`${found} (${counted(group.count, 'producto', 'productos')}):`}</Text>
              <Text variant="bodyMedium" color="textSecondary" style={styles.variations}>
                {group.variations.join(', ')}
              </Text>
              <SelectField
                label="Nombre a usar:"
                options={optionsOf(group)}
                value={group.canonicalName}
                onChange={(name) => onRename(first + index, name)}
              />
            </Card>
          ))
        }
      </Paged>
    </>
  )
}

const optionsOf = ({ existingDbOptions, variations }: NameGroup) => [
  ...existingDbOptions.map((name) => ({ value: name, label: `✓ ${name} (Existe)` })),
  ...variations
    .filter((name) => !existingDbOptions.includes(name))
    .map((name) => ({ value: name, label: name })),
]

const styles = StyleSheet.create({
  group: { gap: 6 },
  variations: { fontStyle: 'italic' },
})
