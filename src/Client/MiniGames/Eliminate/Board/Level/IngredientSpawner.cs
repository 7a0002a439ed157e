namespace Mellowfig.Scripts.Level;

/// <summary>Determines which of the two ingredients a spawner can create.</summary>
public readonly record struct IngredientSpawner(bool Ingredient_01, bool Ingredient_02);
