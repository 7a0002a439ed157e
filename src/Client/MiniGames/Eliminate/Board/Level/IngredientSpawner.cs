namespace Mellowfig.Scripts.Level;

/// <summary>Which ingredients a spawner makes.</summary>
public readonly record struct IngredientSpawner(bool Ingredient_01, bool Ingredient_02);
