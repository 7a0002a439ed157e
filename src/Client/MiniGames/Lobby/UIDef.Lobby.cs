namespace Client;

public static partial class UIDef
{
    public const string UISubGameSelect = "Assets/GameRes/NewUI/CommonPop/Prefabs/subgame_select.prefab";
}
