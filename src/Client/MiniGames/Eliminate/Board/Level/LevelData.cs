namespace Mellowfig.Scripts.Level;

public sealed class LevelData
{
    public int colorLimit = 5;
}
