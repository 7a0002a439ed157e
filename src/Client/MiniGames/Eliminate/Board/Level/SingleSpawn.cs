using Mellowfig.Scripts.Blocks;

namespace Mellowfig.Scripts.Level;

/// <summary>What a spawner makes now and then instead of plain pieces, and how often: 0 to 1 each.</summary>
public sealed record SingleSpawn(
    Spawners SpawnersType,
    float SpawnPersentage,
    Spawners SpawnersType_2 = Spawners.None,
    float SpawnPersentage_2 = 0,
    IngredientSpawner IngredentSpawner_01 = default,
    IngredientSpawner IngredentSpawner_02 = default);
