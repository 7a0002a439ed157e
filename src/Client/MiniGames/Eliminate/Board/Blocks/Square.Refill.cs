/*
 * Fills empty squares where pieces enter the board. CheckNullItem repeats each frame until the
 * square has a piece, and asks either Spawn for a special piece or the manager for a plain one.
 * Spawn picks the kind by probability, or alternates between ingredients and plain pieces. Random
 * choices go through GetRandomIndex, so adding, skipping or reordering a draw changes the pieces
 * that follow and must happen alike on all clients.
 */
using System.Collections;
using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.Level;
using Mellowfig.Scripts.System.Pool;
using Mellowfig.Scripts.TargetScripts;

namespace Mellowfig.Scripts.Blocks;

/// <summary>
/// Creates new pieces at the edge of the match-three board. All clients get the same pieces, because they use the same random seed.
/// </summary>
public partial class Square
{
    private Spawners Prev;
    /// <summary>
    /// False when it's an ingredient's turn, true when it's a plain piece's turn.
    /// </summary>
    private bool SpawnOneByOne;

    public enum IngredientType
    {
        ingredient_01 = 0,
        ingredient_02 = 1,
    }

    /// <summary>Whether special pieces can enter the board at this square.</summary>
    public bool isSpawnerPoint { get; internal set; }

    public SingleSpawn? SpawnerType { get; internal set; }

    public IngredientType CurrentIngredientType { get; private set; }

    /// <summary>Returns what kind of piece a spawner creates next.</summary>
    /// <param name="random">A random number from 0 to 1.</param>
    public Spawners getSpawnersProbability(SingleSpawn singleSpawn, float random)
    {
        // The second kind takes the lowest part of the range. With 0.2 for it and 0.3 for the
        // first, numbers below 0.2 give the second, those below 0.5 the first, and the rest none.
        var result = random < singleSpawn.SpawnPersentage_2 ? singleSpawn.SpawnersType_2
            : random < singleSpawn.SpawnPersentage + singleSpawn.SpawnPersentage_2 ? singleSpawn.SpawnersType
            : Spawners.None;
        if (singleSpawn.SpawnersType == Spawners.None || singleSpawn.SpawnersType_2 == Spawners.None) return result;
        // Never create two special pieces of the same kind in a row.
        if (result == Prev) return Spawners.None;
        // A result of None is stored too, and allows either kind again. A refused repeat isn't
        // stored, so that kind stays blocked until something else is drawn.
        Prev = result;
        return result;
    }

    /// <summary>Creates the next ingredient if none is on the board, or else a plain piece.</summary>
    public void GenIngredientOneByOne(IngredientType? ingredientType = null)
    {
        var open = GetMissingIngredients();
        if (ingredientType is null && open.Count > 0)
        {
            var drawn = open[GetRandomIndex(open.Count)];
            // Set before GenItem, which reads it to choose the pooled ingredient. Indexes above 1
            // become 1, as there are only two types.
            CurrentIngredientType = (IngredientType)Math.Min(1, open.IndexOf(drawn));
        }
        // The type serves as an index into the unfinished targets. Past the end of the list there
        // is no counter, and a plain piece follows.
        var counter = open.ElementAtOrDefault((int)(ingredientType ?? CurrentIngredientType));
        var isWanted = counter is { count: >= 1 } && !IsBottom() && CountPiecesOnBoard(counter) == 0;
        GenItem(falling: true, isWanted ? ItemsTypes.INGREDIENT : ItemsTypes.NONE, -1);
    }

    /// <summary>Randomly returns an ingredient that the level still needs, or null for a plain piece.</summary>
    public SceneObject? GetIngredientItem()
    {
        var open = GetMissingIngredients();
        if (open.Count == 0) return null;
        var counter = open[GetRandomIndex(open.Count)];
        var countOnBoard = CountPiecesOnBoard(counter);
        // The draw comes last, so it's made only if an ingredient is possible. A limit of 30 gives
        // a chance of 1 in 10, and a limit below 6 makes it certain.
        if (countOnBoard >= counter.most || counter.count - countOnBoard < 1 || IsBottom()
            || GetRandomIndex(Math.Max(1, (Manager.levelData?.limit ?? 0) / 3)) != 0)
            return null;
        var ingredient = ObjectPooler.Instance?.GetPooledObject("Ingredient1");
        // The sprite decides which target the piece counts for, since CountPiecesOnBoard compares
        // sprites.
        ingredient?.GetBelow<SpriteInWorld>()?.Sprite = counter.extraObject;
        return ingredient;
    }

    private static List<TargetCounter> GetMissingIngredients() =>
        Manager.levelData?.GetTargetsByAction(CollectingTypes.ReachBottom).FindAll(counter => !counter.IsTotalTargetReached()) ?? [];

    /// <summary>
    /// Without a running game, this returns 0, the first entry.
    /// </summary>
    private static int GetRandomIndex(int count) => SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>()?.Draw(count) ?? 0;

    private int CountPiecesOnBoard(TargetCounter counter) =>
        field?.GetItems(nonDestroying: true).Count(piece => counter.CountsSprite(piece.GetSprite())) ?? 0;

    private IEnumerator CheckNullItem()
    {
        while (item is null)
        {
            // Here a piece may still arrive from above, or none can enter, so the loop only waits,
            // or ends if a destructible obstacle is found.
            if (IsHaveSolidAbove() || IsHaveItemsAbove() || !isEnterPoint)
            {
                if (IsHaveDestroybleObstacle()) yield break;
            }
            else if (isSpawnerPoint && SpawnerType is { } spawner && Manager.levelData?.IsTotalTargetReached() == false)
            {
                Spawn(spawner);
            }
            else
            {
                Manager.CreateColorSquare(this);
            }
            yield return Wait.EndOfFrame;
        }
    }

    private void Spawn(SingleSpawn spawner)
    {
        var ingredients = spawner.SpawnersType == Spawners.Ingredient ? spawner.IngredentSpawner_01
            : spawner.SpawnersType_2 == Spawners.Ingredient ? spawner.IngredentSpawner_02
            : (IngredientSpawner?)null;
        if (ingredients is { } kinds)
        {
            SpawnIngredientOrPlainPiece(kinds);
            return;
        }
        // Turns the draw into a fraction in steps of 0.0001, so 2500 becomes 0.25.
        var spawnedType = getSpawnersProbability(spawner, GetRandomIndex(10000) / 10000f);
        if (spawnedType != Spawners.None) PlaySpawnAnimation();
        // Only spirals play the appearing animation. Kinds not listed become plain pieces.
        GenItem(falling: true, spawnedType switch
        {
            Spawners.SpiralBlock => ItemsTypes.SPIRAL,
            Spawners.TimeBomb => ItemsTypes.TimeBomb,
            Spawners.HORIZONTAL_STRIPED => ItemsTypes.HORIZONTAL_STRIPED,
            Spawners.VERTICAL_STRIPED => ItemsTypes.VERTICAL_STRIPED,
            Spawners.MARMALADE => ItemsTypes.MARMALADE,
            Spawners.MULTICOLOR => ItemsTypes.MULTICOLOR,
            _ => ItemsTypes.NONE,
        }, -1, noAnim: spawnedType != Spawners.SpiralBlock);
    }

    /// <summary>Creates a new piece, alternating between ingredients and plain pieces.</summary>
    private void SpawnIngredientOrPlainPiece(IngredientSpawner kinds)
    {
        if (!SpawnOneByOne && kinds is not { Ingredient_01: false, Ingredient_02: false })
        {
            if (kinds is { Ingredient_01: true, Ingredient_02: true }) GenIngredientOneByOne();
            else
            {
                // The assignment inside the argument is needed, because a given type makes
                // GenIngredientOneByOne skip its own choice.
                GenIngredientOneByOne(
                    CurrentIngredientType = kinds.Ingredient_01 ? IngredientType.ingredient_01 : IngredientType.ingredient_02);
            }
        }
        else
        {
            Manager.CreateColorSquare(this);
        }
        // Switches even if the ingredient's turn ended with a plain piece.
        SpawnOneByOne = !SpawnOneByOne;
    }
}
