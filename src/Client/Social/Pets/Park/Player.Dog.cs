/*
 * Creates and removes the dog that belongs to a player. The local player gets a SelfPetDog beside
 * them, others an OtherPetDog at the position in their record, if it has one.
 */
using DefProto;

namespace Client;

/// <summary>The dog that accompanies a player in the park.</summary>
public abstract partial class Player
{
    [NotASetting]
    public ParkPetDogBase? m_ParkPetDogBase { get; private set; }

    /// <summary>Creates the player's dog in the park, if they have one.</summary>
    public void CreatePetDog(DefProto.Player record)
    {
        // A second call does nothing while a dog exists, so calls may repeat.
        if (SceneMan.Instance.GetCurrentSceneType() != SceneType.ParkScene
            || record.PetAspect is not { Id: > 0 } aspect
            || m_ParkPetDogBase is not null)
            return;
        var dogObject = new SceneObject(aspect.Id.ToString()) { Tag = Global.TAG_PET };
        dogObject.SetParent(GameManager.Instance.PetParent);
        if (isSelf)
        {
            m_ParkPetDogBase = dogObject.Add<SelfPetDog>();
            m_ParkPetDogBase.SetShowModel(aspect);
            dogObject.Transform.Position = Transform.Position + new Vector3(0.5f, 0, 0.5f);
            return;
        }
        var dog = dogObject.Add<OtherPetDog>();
        // A tap on the dog requests information by this uid.
        dog.playerId = record.Uid;
        m_ParkPetDogBase = dog;
        dog.SetShowModel(aspect);
        if (record.PetTransform?.Position is { } place) dog.ForceSetPosition(place);
    }

    private void DestoryPetDog()
    {
        Util.DestroySceneObject(m_ParkPetDogBase);
        // Clearing the reference lets CreatePetDog make a new dog later.
        m_ParkPetDogBase = null;
    }
}
