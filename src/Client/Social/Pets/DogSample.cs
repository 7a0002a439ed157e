/*
 * Prepares the data that the dog windows read, without asking a server. A sample calls Begin
 * before it opens its window, and can pass a function that adjusts the house.
 */
using DefProto;

namespace Gallery;

/// <summary>The base class of samples for windows about a couple's dog. It creates the couple, their dog and its home.</summary>
public abstract class DogSample : Sample
{
    protected static SCPetHouseInfoPush House { get; } = new()
    {
        Pet = new Pet
        {
            Aspect = new PetAspect { Id = 7, PetId = 1 },
            Name = "豆沙包",
            FoodValue = 45,
            CleanValue = 72.5,
            FeelValue = 100,
            RelationLevel = 5,
            MaxRelationLevel = 5,
            BornTimestamp = 1,
        },
        FoodBowl = 64,
        Model = PetHouse.Types.PetModel.PmNormal,
        OwnerName = { "星星", "小岛" },
    };

    protected static void Begin(Action<SCPetHouseInfoPush>? change = null)
    {
        TableManager.Instance.LoadTables();
        Crowd.AddPlayers();
        var data = DataManager.Instance;
        data.uid = 100;
        data.UpdateRoleData(new GameServer.RoleData { uid = 100, nick_name = "星星", avatar = 300001 });
        data.SetCPInfo(new SCCoupleLogin { CpUid = 2, CpName = "小岛", CpAccount = "island", CpAvatar = 300002 });
        // Works on a copy, so that one sample's changes don't reach the next through the shared
        // House.
        var house = House.Clone();
        var phrases = new SCPetHouseInfoPush.Types.TrainingMap();
        phrases.Data[1] = "豆沙包快来";
        phrases.Data[2] = "乖乖坐下";
        // The key must equal data.uid, because phrases are looked up by player and command.
        house.Training[100] = phrases;
        // Runs last before the push, so a sample can override anything set above, including the
        // phrases.
        change?.Invoke(house);
        PetDataManager.Instance.OnPetHomeInfoPush(house);
    }
}
