using DefProto;
using CommandType = DefProto.PetHouse.Types.CommandType;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client;

/// <summary>The couple's dog and its home, as the server last told of them.</summary>
public sealed partial class PetDataManager : Singleton<PetDataManager>, IOnClear, IStartsWithWorld
{
    private const float UsualMoodMax = 30;
    private const float UsualPause = 30;
    private const double FullFeel = 100;

    /// <summary>The dogs to choose from.</summary>
    public List<PetAspect> CandidateDogModelDatas { get; } = [];

    /// <summary>The dog that one partner has proposed.</summary>
    public PetAspect? WaitConfirmAdoptDog { get; private set; }

    public Pet? PetDogData { get; private set; }

    public SCPetHouseInfoPush? PetHouseInfo { get; private set; }

    public SCPetHouseBathePush? PetHouseBathe { get; private set; }

    public CommandType CurrentCommandType { get; private set; }

    public string? ChannelId { get; private set; }

    public PetHouse.Types.StateConfig? StateConfig { get; private set; }

    public long LastUpdateTime { get; private set; }

    public SubModelType m_SubModelType { get; private set; }

    public SubModelType LastSubModeType { get; private set; }

    public long SubModelTriggerUid { get; private set; }

    /// <summary>When the dog in the park last did something by itself.</summary>
    public double LastPlayAnimationTime { get; set; }

    /// <summary>Nobody looks at the news of an adoption yet: the last is kept.</summary>
    public bool NeedCacheAdoptPushInfo { get; set; } = true;

    public SCPetHouseAdoptPush? CacheAdoptPushInfo { get; private set; }

    public bool HasPet => PetDogData is not null;

    /// <summary>The dog is out with the player's partner.</summary>
    public bool PartnerWalksDog =>
        HasPet && PetHouseInfo is { SubModel: SubModelType.SmtWalkies } info && info.SubModelUid != DataManager.Instance.uid;

    public string DogName => PetDogData?.Name ?? "狗狗";

    private static TablePetConfig? Config => TableManager.Instance.GetPetConfigByID(1);

    private static bool IsSelf(long uid) => uid == DataManager.Instance.uid;

    public void Init() { }

    public void OnClear() { }

    /// <summary>The player has left the dog's home.</summary>
    public void OnPetSceneClear()
    {
        CandidateDogModelDatas.Clear();
        ClearCacheAdoptPushInfo();
        NeedCacheAdoptPushInfo = true;
        // Whoever comes back is told how far the bath is by then.
        PetHouseBathe = null;
    }

    public void ClearCacheAdoptPushInfo() => CacheAdoptPushInfo = null;

    /// <summary>Asks for another dog in a place.</summary>
    public void QueryCandidateDog(int selectIndex) =>
        GameService.Instance.PetHomeAdopt(PetHouse.Types.AdoptType.AtPreview, selectIndex, "", false);

    /// <summary>Proposes a dog to the partner, who must be there.</summary>
    public void SelectCandidateDog(int selectPetIndex)
    {
        var data = DataManager.Instance;
        if (data.HasCP && GameManager.Instance.GetPlayer(data.CPId) is not null)
            GameService.Instance.PetHomeAdopt(PetHouse.Types.AdoptType.AtOpenConfirm, selectPetIndex, "", false);
        else Util.ShowFlyText("需要与cp共同进行选择");
    }

    public void ConfirmCurrentDog(bool confirm, Action success) =>
        GameService.Instance.PetHomeAdopt(PetHouse.Types.AdoptType.AtConfirm, 0, "", confirm, _ => success());

    public void ConfirmCurrentDogName(string name, Action success, Action<string, string> error) =>
        GameService.Instance.PetHomeAdopt(PetHouse.Types.AdoptType.AtName, 0, name, false, _ => success(), error);

    public bool IsSelfSubModel() => PetHouseInfo is { } info && IsSelf(info.SubModelUid);

    /// <summary>The most mood that one player's walks bring in a day.</summary>
    public float GetMoodMax() => Config?.PlayerWalkiesAddFeelDailyMax ?? UsualMoodMax;

    public float GetAnimationCDTime() => Config?.WalkiesActionInterval ?? UsualPause;

    public bool CanPlayRandomAnimation() => World.Current.Time.Now - LastPlayAnimationTime > GetAnimationCDTime();
}
