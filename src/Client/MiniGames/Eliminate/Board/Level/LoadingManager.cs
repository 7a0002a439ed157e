/*
 * Copies a level, converts its squares to layers, then looks up its targets; a missing level
 * throws.
 */
namespace Mellowfig.Scripts.Level;

/// <summary>Loads match-three levels and prepares them for a game.</summary>
public static class LoadingManager
{
    public static LevelData LoadForPlay(int levelNumber)
    {
        var level = LoadlLevel(levelNumber);
        // Needs LoadlLevel first, which fills the targetEditorArray in which the counters' kinds
        // are found.
        level.InitTargetObjects(forPlay: true);
        return level;
    }

    public static LevelData LoadlLevel(int levelNumber)
    {
        var level = ScriptableLevelManager.LoadLevel(levelNumber)
            ?? throw new InvalidOperationException($"There is no level {levelNumber}.");
        level.CheckLayers();
        level.LoadTargetObject();
        return level;
    }
}
