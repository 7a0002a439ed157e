using Mellowfig.Scripts.Blocks;

namespace Mellowfig.Scripts.Level;

/// <summary>The special pieces that a square can create, each with its probability from 0 to 1.</summary>
public sealed record SingleSpawn(
    Spawners SpawnersType,
    float SpawnPersentage,
    Spawners SpawnersType_2 = Spawners.None,
    float SpawnPersentage_2 = 0,
    IngredientSpawner IngredentSpawner_01 = default,
    IngredientSpawner IngredentSpawner_02 = default);
