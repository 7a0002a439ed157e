namespace Mellowfig.Scripts.Level;

/// <summary>The ingredients that can appear at a spawner, a square where special pieces come onto the board.</summary>
public readonly record struct IngredientSpawner(bool Ingredient_01, bool Ingredient_02);
